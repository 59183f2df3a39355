#include "battle/actors/animation/AnimatorEventListener.h"

#include "battle/actors/views/ActorView.h"
#include "battle/actors/views/PVEActorView.h"
#include "engine/scene/ComponentClass.h"
#include "@AudioManager"
#include "battle/UtilState.h"

namespace Quillory {

void AnimatorEventListener::OnFootEvent() {
    if (actorView) actorView->OnFoot();
    if (monsterView) monsterView->OnFoot();
}

void AnimatorEventListener::OnGround() {
    if (actorView) actorView->PlayOnGroundEffect();
}

void AnimatorEventListener::StartDizzy() {
    Util::SetDizzyValue(1);
}

void AnimatorEventListener::DizzyEnd() {
    UTIL.hitHeadCount = 0;
    Util::SetDizzyValue(0);
}

void AnimatorEventListener::PlayAudio(int32_t audioId) {
    auto* audio = AudioManager::sharedInstance();
    if (!audio) return;
    auto& voice = UTIL.audioIndex;
    if (voice != 0) audio->StopAudioByTag(voice);
    voice = audio->Play2DVoiceByClipID(audioId, true, false);
}

REGISTER_COMPONENT(AnimatorEventListener)

}  // namespace Quillory
