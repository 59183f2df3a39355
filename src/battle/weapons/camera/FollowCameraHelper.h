#pragma once

#include "core/events/Subscriptions.h"
#include "core/managers/MonoSingletion.h"
#include "ecs/world/GameEntity.h"
#include "engine/timeline/CameraBrain.h"

namespace Quillory {

struct ZoomChangeEvent;

/// Makes two virtual cameras follow a player. The second one is used while the weapon is zoomed in. Attached to the
/// same object as a `CameraBrain`.
class FollowCameraHelper final : public MonoSingletion<FollowCameraHelper> {
public:
    /// Index of the actor to follow, in a list of the actors that were alive when this component started. The local
    /// player isn't in the list. Ignored if `m_bFollowLocalPlayer` is set.
    int32_t m_kCurrentFollowIndex = 0;
    bool m_bFollowLocalPlayer = false;
    Ref<VirtualCamera> m_kFollowCam1, m_kZoomCam1;
    int32_t PriorityBoostAmount = 10;

    FIELDS(FollowCameraHelper, m_kCurrentFollowIndex, m_bFollowLocalPlayer, m_kFollowCam1, m_kZoomCam1,
           PriorityBoostAmount)

    bool StartFollow = false;

    /// Returns the names of the actors that the cameras can follow instead of the local player. Actors that no longer
    /// exist are listed last, with empty names.
    std::vector<std::string> GetPlayerNameList() const;
    /// Starts to use the virtual cameras, and lets them follow the target.
    void EnableVirtualCameraFollow();
    void DisableVirtualCamera();

protected:
    void Start() override;

private:
    GameEntity* Target() const;
    void _onEventHandler(const ZoomChangeEvent& event);

    Ref<CameraBrain> m_kBrain;
    std::vector<EntityRef> m_kCurrentPlayerList;
    Subscriptions mEvents;
};

}  // namespace Quillory
