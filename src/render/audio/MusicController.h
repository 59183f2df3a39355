#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

enum class ETriggerType : int32_t {
    ETT_TriggerOnEnable = 1,
    ETT_TriggerOnDisEnable = 2,
    ETT_TriggerOnDisShow = 3,
    ETT_TriggerOnDisHide = 4
};

/// A music fade. Ignored if its volume or duration is negative.
struct ControllerRule {
    ETriggerType triggerType = ETriggerType::ETT_TriggerOnEnable;
    /// Target volume of the music, as a fraction of the player's setting.
    float Volume = 0;
    float duration = 0;
    bool bStopActorBGM = false;

    FIELDS(ControllerRule, triggerType, Volume, duration, bStopActorBGM)
};

/// Fades the music when its object is enabled or disabled, or when its window is shown or hidden.
class MusicController final : public Component {
public:
    std::vector<ControllerRule> ControllerRules;

    FIELDS(MusicController, ControllerRules)

    void DoRules(ETriggerType triggerType);
    static void DoRule(const ControllerRule& rule);

protected:
    void OnEnable() override { DoRules(ETriggerType::ETT_TriggerOnEnable); }
    void OnDisable() override { DoRules(ETriggerType::ETT_TriggerOnDisEnable); }
};

}  // namespace Quillory
