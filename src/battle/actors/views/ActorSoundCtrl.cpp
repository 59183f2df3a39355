#include "battle/actors/views/ActorSoundCtrl.h"

#include "battle/actors/views/ActorSounds.h"
#include "battle/events/KillEvents.h"
#include "core/managers/Manager.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

void ActorSoundCtrl::Init(GameEntity* gameEntity) {
    mOwner = gameEntity;
    mKills.Listen(Quillory_ECS_UI_KillInfo, Bind<&ActorSoundCtrl::OnEventHandler>(this));
}

void ActorSoundCtrl::Uinit() {
    mOwner = nullptr;
    // Forget the sound's tag: the next battle may use the same number for another sound.
    playingSoundId = 0;
    mKills.Clear();
}

void ActorSoundCtrl::OnEnable() {
    mWhileEnabled.Listen(Quillory_ECS_UI_PlayMVPSound, Bind<&ActorSoundCtrl::OnEventHandler>(this));
}

// Plays a voice line when the local player kills somebody, or when this actor dies. Other players' actors say nothing
// about their kills. The local player says nothing when they die of poison, because they then count as the killer.
void ActorSoundCtrl::OnEventHandler(const Event& event) {
    // The handler is also registered for `Quillory_ECS_UI_PlayMVPSound`, which has no effect.
    if (event.evtName != Quillory_ECS_UI_KillInfo || !event.evtParam || !mOwner) return;
    const auto kill = ReadEvent<KillInfoEvent>(event);
    const auto ownIndex = static_cast<int32_t>(mOwner->Index());

    if (kill.killer == ownIndex && isLocalPlayer()) {
        const int32_t streak = kill.continuousKillCount;
        const bool isStreakLineDue = streak > 1 && continuousKillTimes != 0 && streak % continuousKillTimes == 0;
        if (streak == 1) PlayRandomSound(firstKillSoundID, firstKillSoundIDPool, /*isBreak=*/true);
        else if (isStreakLineDue) PlayRandomSound(killSoundId, killSoundIdPool, /*isBreak=*/false);
    } else if (kill.killed == ownIndex) {
        PlayRandomSound(deadSoundId, deadSoundIdPool, /*isBreak=*/true);
    }
}

std::optional<int32_t> ActorSoundCtrl::PickVoiceLine(std::vector<int32_t>& unplayed,
                                                     const std::vector<int32_t>& allLines, bool isBreak) {
    auto* audio = Manager::Get<AudioManager>();
    if (allLines.empty() || !audio) return std::nullopt;
    if (isBreak) audio->StopAudioByTag(playingSoundId);
    else if (audio->FindAudioByTag(playingSoundId)) return std::nullopt;

    if (unplayed.empty()) unplayed = allLines;
    const int32_t randomNumber = Random::Range(0, 10000);
    const auto drawn = unplayed.begin() + randomNumber % std::ssize(unplayed);
    const int32_t line = *drawn;
    unplayed.erase(drawn);
    return line;
}

void ActorSoundCtrl::PlayRandomSound(std::vector<int32_t>& unplayed, const std::vector<int32_t>& allLines,
                                     bool isBreak) {
    if (const auto line = PickVoiceLine(unplayed, allLines, isBreak)) {
        playingSoundId = PlayActorSound(*line, GetTransform().Position(), !isLocalPlayer());
    }
}

void ActorSoundCtrl::PlayRandomSound2D(std::vector<int32_t>& unplayed, const std::vector<int32_t>& allLines,
                                       bool isBreak) {
    if (const auto line = PickVoiceLine(unplayed, allLines, isBreak)) {
        playingSoundId = Manager::Get<AudioManager>()->Play2DVoiceByClipID(*line, false, false);
    }
}

REGISTER_COMPONENT(ActorSoundCtrl)

}  // namespace Quillory
