#include "ui/hud/common/Playback.h"

#include "core/managers/Manager.h"
#include "engine/animation/Animation.h"
#include "render/audio/AudioManager.h"
#include "render/effects/TimelineOperation.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory::HudUtil {

void Play(const Ref<PlayableDirector>& director) {
    if (director) director->Play();
}

void PlayInstead(const Ref<PlayableDirector>& played, const Ref<PlayableDirector>& stopped) {
    if (stopped) stopped->Stop();
    Play(played);
}

void Replay(Animation* animation) {
    if (!animation) return;
    animation->Rewind();
    animation->Play();
}

void PlayOpenAnimation(const Ref<AnimationOperation>& animation) {
    if (animation) animation->PlayOpenAnimation();
}

void PlayCloseAnimation(const Ref<AnimationOperation>& animation) {
    if (animation) animation->PlayCloseAnimation();
}

Routine PlayAndWait(Ref<AnimationOperation> animation, bool opens) {
    opens ? PlayOpenAnimation(animation) : PlayCloseAnimation(animation);
    const auto runs = [&] {
        return animation && !(opens ? animation->isOpenAnimationStop() : animation->isCloseAnimationStop());
    };
    do co_await NextFrame{};
    while (runs());
}

void PlayOpenAnimation(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd) {
    if (!clips) return;
    clips->Stop(EOperationType::EOT_CLOSE);
    clips->Play(EOperationType::EOT_OPEN, onEnd);
}

void PlayCloseAnimation(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd) {
    if (!clips) return;
    clips->Stop(EOperationType::EOT_OPEN);
    clips->Play(EOperationType::EOT_CLOSE, onEnd);
}

void PlaySound(int32_t clipId, bool single) {
    if (auto* audio = Manager::Get<AudioManager>()) audio->Play2DVoiceByClipID(clipId, single, false);
}

void PlayVoice(std::string_view configRow) {
    auto* audio = Manager::Get<AudioManager>();
    if (const int32_t clip = ConfigInt(configRow); audio && clip != 0) audio->Play2DVoiceByClipID(clip);
}

}  // namespace Quillory::HudUtil
