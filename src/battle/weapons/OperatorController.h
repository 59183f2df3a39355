#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/managers/Singleton.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Legacy sensitivity settings for turning the view by dragging: one value per scope type or, without a scope, per
/// weapon. Only used while `OperatorControllerNew::_Smoothing` is 0.
class OperatorController : public Singleton<OperatorController> {
public:
    static constexpr const char* PLAYER_PREFS_SENSITIVIT = "sensitivity";

    /// Drag speed, in pixels per second, at which the sensitivity is multiplied by `OperatorControllerNew::Mmax`.
    float M = 7000;
    /// Initial, minimum and maximum sensitivity, by scope type.
    std::array<float, 4> horizontalValueInits{0.015f, 0.01f, 0.008f, 0.005f}, horizontalValueMin{},
        horizontalValueMax{0.03f, 0.03f, 0.03f, 0.03f};
    /// Sensitivity for the current scope, and its limits.
    float horizontalValue = 0.015f, minhorizontalValue = 0, maxhorizontalValue = 0.03f;
    int32_t weaponId = 0;

    /// Reads the game config and the player's settings.
    void Start();
    /// Saves the player's settings.
    void OnDestroy();

    /// Sets the sensitivity from the weapon's table row. Does nothing if `data` is null.
    void ResetWeaponBasic(const PbProtocol::WeaponInfosData* data);
    void SetWeaponId(int32_t id) { weaponId = id; }
    /// Loads the player's sensitivity for a scope type.
    void ResetHorizontalValue(int32_t scopeType);
    /// Stores the current sensitivity for a scope type.
    void SetHorizontalValue(int32_t scopeType);

private:
    std::string KeyOf(int32_t scopeType) const;
};

/// Returns whether the scope type is valid (0 to 3). Logs an error if it isn't.
bool CheckScopeType(int32_t scopeType);
/// Splits a value from the game config into one entry per scope type. Returns at most four entries.
std::vector<std::string_view> ScopeEntriesOf(const char* row);

}  // namespace Quillory
