#include "render/audio/TemplateSounds.h"

#include "core/managers/Manager.h"
#include "engine/base/Debug.h"
#include "engine/scene/ComponentClass.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

namespace {

void PlayFlat(int32_t id, bool single = false) {
    if (auto* audio = Manager::Get<AudioManager>()) audio->Play2DVoiceByClipID(id, single);
}

}  // namespace

void animationAudio::OnEnable() {
    if (triggerType != TriggerType::OnEnble) return;
    for (const int32_t id : audioIdList) PlayFlat(id);
}

void animationAudio::OnPlayAnimation(int32_t index) {
    if (triggerType != TriggerType::Animation) return;
    if (index >= 0 && index < std::ssize(audioIdList)) return PlayFlat(audioIdList[index]);
    Debug::LogError("_playAnimationByIndex error playIndex:{0} audioIdListcnt:{1}", index, audioIdList.size());
}

void animationAudio::OnUserCall() {
    if (triggerType != TriggerType::UserCall) return;
    if (audioIdList.empty()) return Debug::LogError("OnUserCall error playIndex:audioIdListcnt:0");
    PlayFlat(audioIdList.front());
}

void AudioInfo::PlayClickAudio() {
    PlayFlat(m_audioId, /*single=*/true);
}

REGISTER_COMPONENT(animationAudio)
REGISTER_COMPONENT(AudioInfo)

}  // namespace Quillory
