#pragma once

#include "core/events/Subscriptions.h"
#include "core/managers/MonoSingletion.h"
#include "ecs/world/GameEntity.h"
#include "engine/timeline/CameraBrain.h"

namespace Quillory {

struct ZoomChangeEvent;

/// Beside a `CameraBrain`: lets two virtual cameras follow a player. The second takes over while the weapon zooms.
class FollowCameraHelper final : public MonoSingletion<FollowCameraHelper> {
public:
    /// The number of the player to follow among the others, unless it is the local one.
    int32_t m_kCurrentFollowIndex = 0;
    bool m_bFollowLocalPlayer = false;
    Ref<VirtualCamera> m_kFollowCam1, m_kZoomCam1;
    int32_t PriorityBoostAmount = 10;

    FIELDS(FollowCameraHelper, m_kCurrentFollowIndex, m_bFollowLocalPlayer, m_kFollowCam1, m_kZoomCam1,
           PriorityBoostAmount)

    bool StartFollow = false;

    /// The other actors who lived at its start, one entry each; those without a name come last, empty.
    std::vector<std::string> GetPlayerNameList() const;
    void EnableVirtualCameraFollow();
    void DisableVirtualCamera();

protected:
    void Start() override;

private:
    GameEntity* Target() const;
    void _onEventHandler(const ZoomChangeEvent& told);

    Ref<CameraBrain> m_kBrain;
    std::vector<EntityRef> m_kCurrentPlayerList;
    Subscriptions mEvents;
};

}  // namespace Quillory
