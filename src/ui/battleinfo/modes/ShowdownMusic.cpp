#include "ui/battleinfo/modes/ShowdownMusic.h"

#include "battle/match/MatchTips.h"
#include "engine/time/Time.h"
#include "render/audio/AudioManager.h"
#include "ui/battleinfo/modes/ModeHud.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

void ShowdownMusic::Begin() {
    // The music pauses for the voice line.
    constexpr double kVoiceSeconds = 2;
    if (auto* audio = Manager::Get<AudioManager>()) {
        audio->StopMusic(/*isStopSceneMusic=*/false);
        audio->Play2DVoiceByClipID(HudUtil::ConfigInt("achivegoal_self"));
    }
    startPlayFastBGMusic = Time::RealtimeSinceStartup() + kVoiceSeconds;
    ModeHud::ShowMilestone(IngameText("Ingame_ShowDown"));
}

void ShowdownMusic::Update() {
    if (startPlayFastBGMusic <= 0 || Time::RealtimeSinceStartup() <= startPlayFastBGMusic) return;
    startPlayFastBGMusic = 0;
    auto* audio = Manager::Get<AudioManager>();
    if (!audio) return;
    audio->ChangeBgmSpeed(static_cast<float>(HudUtil::ConfigInt("rush_hour_bgm_speed", 100)) / 100);
    audio->RePlayMusic();
}

}  // namespace Quillory
