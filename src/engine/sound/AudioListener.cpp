#include "engine/sound/AudioListener.h"

#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

struct EnabledListeners {
    std::vector<Ref<AudioListener>> all;
};

}  // namespace

AudioListener* AudioListener::Current() {
    const auto& all = Runtime::State<EnabledListeners>().all;
    return all.empty() ? nullptr : all.back().Get();
}

void AudioListener::OnEnable() {
    Runtime::State<EnabledListeners>().all.emplace_back(this);
}

void AudioListener::OnDisable() {
    if (Runtime::Has<EnabledListeners>()) std::erase(Runtime::State<EnabledListeners>().all, this);
}

REGISTER_COMPONENT(AudioListener)

}  // namespace Quillory
