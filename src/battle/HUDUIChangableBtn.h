#pragma once

#include <cstdint>

namespace Quillory {

/// Parts of the HUD that an action can show or hide. The value is sent in `iParam` of
/// `Quillory_ECS_UI_UIChangeByAction`.
enum class HUDUIChangableBtn : int32_t {
    Jump,
    Dragon,
    Fly,
    Jet,
    Vehicle,
    ExtraBtn,
    Fir,
    FootBall,
    Skill,
    Zoom,
    Reload,
    Setting,
    Cross,
    SubSkill,
    CancelFollow,
    TempSkill,
    PauseBtn,
};

}  // namespace Quillory
