#pragma once

#include "battle/weapons/OperatorControllerNew.h"
#include "core/events/RaiseEvent.h"
#include "engine/files/Preferences.h"
#include "engine/ui/testing/UIDriver.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// Base class for tests of the HUD. The player fights against an enemy that the test controls. `EnterFight`
/// waits for the main window.
class HudTest : public SampleBattleTest {
protected:
    /// Names of further battles; see `SampleBattleTest`.
    static constexpr const char *kCowboys = "mode7", *kBounties = "mode8", *kCowboyPairs = "mode10", *kRace = "mode11";

    /// Actor indices.
    static constexpr int32_t kPlayer = 1, kEnemy = 2;

    HudTest() {
        server.options.puppets = 1;
        // With auto-fire, the player would shoot the enemy in the crosshair.
        Preferences::SetInt("FireMode", OperatorControllerNew::kManualFire);
    }

    [[nodiscard]] bool EnterFight() {
        return EnterBattle() &&
               PlayUntil([] { return View().windowAnimation->GetComponent<CanvasGroup>()->Alpha() == 1; }, 5);
    }

    /// Plays until messages that were just sent have arrived, and the windows have reacted to them.
    void PlayBriefly() { Play(0.3f); }

    static IngameBaseView& View() { return need(SceneObject::FindObjectOfType<IngameBaseView>(), "main view"); }
    static std::string Control(const std::string& path) { return "IngameBaseWindow/DynamicRoot/" + path; }
    template <class T>
    static bool IsActive(const Ref<T>& part) {
        if constexpr (std::is_same_v<T, SceneObject>) return part->ActiveSelf();
        else return part->Object().ActiveSelf();
    }
    static bool IsMovedOffScreen(const Transform& transform) { return transform.LocalPosition().x <= -5000; }

    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
