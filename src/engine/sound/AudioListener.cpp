#include "engine/sound/AudioListener.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/EnabledList.h"

namespace Quillory {

AudioListener* AudioListener::Current() {
    return EnabledList<AudioListener>::Last();
}

void AudioListener::OnEnable() {
    EnabledList<AudioListener>::Add(*this);
}

void AudioListener::OnDisable() {
    EnabledList<AudioListener>::Remove(*this);
}

REGISTER_COMPONENT(AudioListener)

}  // namespace Quillory
