#pragma once

#include <memory>

#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/tables/CommonTableViewController.h"
#include "ui/hud/common/IUIView.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/models/ChangeWeaponModel.h"

namespace Quillory {

struct WeaponChangeEvent;

/// The weapon grid, and the button that opens and closes it. `CreateView` finds the elements by their paths.
class ChangeWeaponView final : public IUIView, public Tracked {
public:
    Ref<CommonTableViewController> commonTableViewController;
    Ref<SceneObject> closeSeletWindow;
    Ref<AnimationOperation> animWeapon;

    void CreateView(SceneObject& root) override;
    void DestroyView() override;
};

/// Lets the player choose another weapon. Tapping a weapon sends a request to the server. The battle isn't paused.
class ChangeWeaponController final : public UIController<ChangeWeaponView> {
public:
    explicit ChangeWeaponController(std::shared_ptr<ChangeWeaponModel> model) : m_Model(std::move(model)) {}

    /// Despite its name, shows the message that the player will get the chosen weapon after the next respawn. Does
    /// nothing if the weapon grid is closed, or if there was no `WeaponChangeEvent` since the last message.
    void showScrollView();

private:
    static constexpr float HEIGHT = 350;
    static constexpr int PER_ROW_COL_COUNT = 4;

    void SetUp() override;
    void Attach() override;

    void _getCellForRowFunc(Transform& row, int rowIndex, bool isNew);
    void _getCellForRowFuncInternal(SceneObject& cell, int32_t weaponId) const;
    /// Returns the skin in which the player gets the weapon: the first one that they own or, if they own none, the
    /// weapon's first skin. Empty if the weapon has no skins.
    std::optional<int32_t> SkinOf(int32_t weaponId) const;
    void _onCliclGrid(const SceneObject& cell) const;
    void _onEventHandler(const WeaponChangeEvent& event);
    void _openScrollView();

    const std::shared_ptr<ChangeWeaponModel> m_Model;
    /// ID of the player's current weapon, not of its skin.
    int32_t curWeaponId = 0;
    /// Whether the weapon grid is open.
    bool isOpen = false;
    /// Whether there was a `WeaponChangeEvent` since `showScrollView` last showed its message.
    bool successChnge = false;
};

}  // namespace Quillory
