#pragma once

#include "core/events/RaiseEvent.h"
#include "engine/files/Preferences.h"
#include "engine/ui/testing/UIDriver.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// Base class for tests of the HUD. The player fights against actor 2, an enemy that the test controls. `EnterFight`
/// waits for the main window.
class HudTest : public SampleBattleTest {
protected:
    HudTest() {
        server.options.puppets = 1;
        // The value 1 turns auto-fire off. Otherwise, the player would shoot the enemy in the crosshair.
        Preferences::SetInt("FireMode", 1);
    }

    [[nodiscard]] bool EnterFight() {
        return EnterBattle() &&
               PlayUntil([] { return View().windowAnimation->GetComponent<CanvasGroup>()->Alpha() == 1; }, 5);
    }

    static IngameBaseView& View() { return need(SceneObject::FindObjectOfType<IngameBaseView>(), "main view"); }
    static std::string Control(const std::string& path) { return "IngameBaseWindow/DynamicRoot/" + path; }
    template <class T>
    static bool IsActive(const Ref<T>& part) {
        if constexpr (std::is_same_v<T, SceneObject>) return part->ActiveSelf();
        else return part->Object().ActiveSelf();
    }
    static bool IsMovedOffScreen(const Transform& transform) { return transform.LocalPosition().x <= -5000; }
    static void Raise(int32_t event, const EvtParam& values) {
        RaiseEvent(event, [&](EvtParam& param) {
            param.bParam = values.bParam;
            param.eParam = values.eParam;
            param.sParam = values.sParam;
            std::tie(param.iParam, param.iParam2, param.iParam3) =
                std::tie(values.iParam, values.iParam2, values.iParam3);
            std::tie(param.iParam4, param.iParam5, param.iParam6) =
                std::tie(values.iParam4, values.iParam5, values.iParam6);
        });
    }
    /// Raises the event with these numbers as `iParam`, `iParam2` and so on.
    static void Raise(int32_t event, std::array<int32_t, 6> numbers, bool flag = false, GameEntity* entity = nullptr) {
        EvtParam values;
        std::tie(values.iParam, values.iParam2, values.iParam3, values.iParam4, values.iParam5, values.iParam6) =
            std::tuple_cat(numbers);
        values.bParam = flag;
        values.eParam = entity;
        Raise(event, values);
    }

    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
