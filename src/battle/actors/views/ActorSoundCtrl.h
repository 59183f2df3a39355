#pragma once

#include <optional>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameEntity.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Attached to an actor's body. Plays its voice lines for kills and deaths.
class ActorSoundCtrl final : public Component {
public:
    /// During a kill streak, the character says a line after every `continuousKillTimes` kills.
    int32_t continuousKillTimes = 3;
    /// IDs of the voice lines in the music table.
    std::vector<int32_t> killSoundIdPool, deadSoundIdPool, firstKillSoundIDPool, mvpSoundIDPool;

    FIELDS(ActorSoundCtrl, continuousKillTimes, killSoundIdPool, deadSoundIdPool, firstKillSoundIDPool, mvpSoundIDPool)

    void Init(GameEntity* gameEntity);
    void Uinit();

    /// Plays a random line from `unplayed`, and removes it from the list. If the list is empty, refills it from
    /// `allLines` first. If another line is still playing, interrupts it if `isBreak` is true; otherwise plays nothing.
    void PlayRandomSound(std::vector<int32_t>& unplayed, const std::vector<int32_t>& allLines, bool isBreak);
    void PlayRandomSound2D(std::vector<int32_t>& unplayed, const std::vector<int32_t>& allLines, bool isBreak);

protected:
    void OnEnable() override;
    void OnDisable() override { mWhileEnabled.Clear(); }

private:
    /// Chooses the line for `PlayRandomSound`, and stops the previous one. Empty if nothing must be played.
    std::optional<int32_t> PickVoiceLine(std::vector<int32_t>& unplayed, const std::vector<int32_t>& allLines,
                                         bool isBreak);
    void OnEventHandler(const Event& event);
    /// Returns whether this is the local player's model. Don't cache the result: the model may be created before the
    /// local player is known.
    bool isLocalPlayer() const { return mOwner && mOwner->isLocalPlayer(); }

    /// IDs of the voice lines that haven't been played yet. Once all were played, the list is refilled.
    std::vector<int32_t> killSoundId, deadSoundId, firstKillSoundID;
    EntityRef mOwner;
    uint32_t playingSoundId = 0;
    Subscriptions mKills, mWhileEnabled;
};

}  // namespace Quillory
