#pragma once

#include <optional>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameEntity.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// On a character model: his lines when he kills and when he dies.
class ActorSoundCtrl final : public Component {
public:
    /// A line comes with each so many kills of a streak.
    int32_t continuousKillTimes = 3;
    /// The lines, by their rows of the music table.
    std::vector<int32_t> killSoundIdPool, deadSoundIdPool, firstKillSoundIDPool, mvpSoundIDPool;

    FIELDS(ActorSoundCtrl, continuousKillTimes, killSoundIdPool, deadSoundIdPool, firstKillSoundIDPool, mvpSoundIDPool)

    void Init(GameEntity* gameEntity);
    void Uinit();

    /// Draws a line out of `sounds`, which is filled from `pools` when it is empty. It cuts off the last line, or else
    /// is left out while that plays.
    void PlayRandomSound(std::vector<int32_t>& sounds, const std::vector<int32_t>& pools, bool isBreak);
    void PlayRandomSound2D(std::vector<int32_t>& sounds, const std::vector<int32_t>& pools, bool isBreak);

protected:
    void OnEnable() override;
    void OnDisable() override { mWhileEnabled.Clear(); }

private:
    std::optional<int32_t> DrawLine(std::vector<int32_t>& sounds, const std::vector<int32_t>& pools, bool isBreak);
    void OnEventHandler(const Event& event);
    /// Whether the model is the local player's. Asked each time: the model may be there before he is set up.
    bool isLocalPlayer() const { return mOwner && mOwner->isLocalPlayer(); }

    /// The lines that were not played yet.
    std::vector<int32_t> killSoundId, deadSoundId, firstKillSoundID;
    EntityRef mOwner;
    uint32_t playingSoundId = 0;
    Subscriptions mKills, mWhileEnabled;
};

}  // namespace Quillory
