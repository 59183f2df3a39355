#include "core/lua/binding/ScriptExport.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

namespace {

struct MvpMusic {
    /// The sound that `StopMvpMusic` stops. Set by scripts.
    uint32_t mvpAudioIndex = 0;
};

AudioManager& Sounds() {
    return need(AudioManager::sharedInstance(), "audio manager");
}

}  // namespace

// Scripts call these functions as `Util.PlaySoundByClipID` and so on. `Defaults` contains the values of the last
// arguments, which a script may omit.
SCRIPT_TABLE(Util) {
    exports
        .Function<[](int32_t clipID, bool bSingle, bool bLoop) {
            return Sounds().Play2DVoiceByClipID(clipID, bSingle, bLoop);
        }>("PlaySoundByClipID")
        .Defaults({false, false});
    // Plays a piece of music, starting at the given second.
    exports
        .Function<[](int32_t clipID, float second) {
            const uint32_t tag = Sounds().PlayMusicByClipID(clipID);
            if (tag != 0 && second != 0) Sounds().Player().SetPosition(second);
            return tag;
        }>("PlayMusicByClipID")
        .Defaults({0.0f});
    exports.Function<[](uint32_t tag) { Sounds().StopAudioByTag(tag); }>("StopMusicByClipName");
    exports.Function<[] { Sounds().StopAudioByTag(Runtime::State<MvpMusic>().mvpAudioIndex); }>("StopMvpMusic");
    exports.Function<[] { Sounds().StopMusic(/*isStopSceneMusic=*/false); }>("StopBgmMusic");
    exports.Function<[](int32_t clipId) { return Sounds().GetClipLength(clipId); }>("GetAudioCliplength");
    exports.Function<[](float value, float duration) { Sounds().TweenMusicVolume(value, duration); }>(
        "TweenMusicVolume");
    exports.GameStateProperty<&MvpMusic::mvpAudioIndex>();
}

}  // namespace Quillory
