#include "battle/actors/animation/AnimatorEventListener.h"

#include "battle/UtilState.h"
#include "battle/actors/views/ActorView.h"
#include "battle/actors/views/PVEActorView.h"
#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

void AnimatorEventListener::OnFootEvent() {
    if (actorView) actorView->OnFoot();
    if (monsterView) monsterView->OnFoot();
}

void AnimatorEventListener::OnGround() {
    if (actorView) actorView->PlayOnGroundEffect();
}

void AnimatorEventListener::StartDizzy() {
    SharedWithScripts().isInDizzy = true;
}

void AnimatorEventListener::DizzyEnd() {
    SharedWithScripts().hitHeadCount = 0;
    SharedWithScripts().isInDizzy = false;
}

void AnimatorEventListener::PlayAudio(int32_t audioId) {
    auto* audio = Manager::Get<AudioManager>();
    if (!audio) return;
    auto& voice = SharedWithScripts().audioIndex;
    if (voice != 0) audio->StopAudioByTag(voice);
    voice = audio->Play2DVoiceByClipID(audioId, true, false);
}

REGISTER_COMPONENT(AnimatorEventListener)

}  // namespace Quillory
