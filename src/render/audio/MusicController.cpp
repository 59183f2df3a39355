#include "render/audio/MusicController.h"

#include "core/lua/LuaManager.h"
#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

void MusicController::DoRules(ETriggerType triggerType) {
    for (size_t i = 0; Alive() && i < ControllerRules.size(); ++i) {
        if (ControllerRules[i].triggerType == triggerType) DoRule(ControllerRules[i]);
    }
}

void MusicController::DoRule(const ControllerRule& rule) {
    if (rule.Volume < 0 || rule.duration < 0) return;
    if (auto* audio = Manager::Get<AudioManager>()) audio->TweenMusicVolume(rule.Volume, rule.duration);
    auto* scripts = rule.bStopActorBGM ? Manager::Get<LuaManager>() : nullptr;
    if (scripts) scripts->CallFunction("CommonUITool.StopActorAudio", true);
}

REGISTER_COMPONENT(MusicController)

}  // namespace Quillory
