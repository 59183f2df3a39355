#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/managers/Singleton.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The older speed of the view: one value for each scope type, and without a scope one for each weapon. It acts while
/// `OperatorControllerNew::_Smoothing` is 0.
class OperatorController : public Singleton<OperatorController> {
public:
    static constexpr const char* PLAYER_PREFS_SENSITIVIT = "sensitivity";

    /// Pixels a second at which a drag counts most.
    float M = 7000;
    /// The first, least and highest speeds by scope type.
    std::array<float, 4> horizontalValueInits{0.015f, 0.01f, 0.008f, 0.005f}, horizontalValueMin{},
        horizontalValueMax{0.03f, 0.03f, 0.03f, 0.03f};
    /// The speeds of the scope in use.
    float horizontalValue = 0.015f, minhorizontalValue = 0, maxhorizontalValue = 0.03f;
    int32_t weaponId = 0;

    /// Reads the game config and the player's settings; saves the latter.
    void Start();
    void OnDestroy();

    /// Takes the weapon's speeds; does nothing for none.
    void ResetWeaponBasic(const PbProtocol::WeaponInfosData* data);
    void SetWeaponId(int32_t id) { weaponId = id; }
    /// Loads the speed of a scope, and stores it.
    void ResetHorizontalValue(int32_t scopeType);
    void SetHorizontalValue(int32_t scopeType);

private:
    std::string KeyOf(int32_t scopeType) const;
};

/// Whether the scope type is 0 to 3; else an error line.
bool CheckScopeType(int32_t scopeType);
/// What a row of the game config has for each scope type: four entries at most.
std::vector<std::string_view> ScopeEntriesOf(const char* row);

}  // namespace Quillory
