#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace Quillory {

/// A window that only some game modes use. A mode lists the indices of its windows in the column `loadPrefabIndex` of
/// the table GameModeInfos.
struct ModeWindow {
    enum class Opens { ByScript, Immediately, Animated };
    enum class Arguments { Nothing, Players, Clock };

    int32_t index;
    const char* name;
    /// Whether the window is created while the battle is loading.
    bool isPreCreated;
    /// How the window opens once the local player exists.
    Opens opens;
    Arguments arguments = Arguments::Nothing;
};

inline constexpr ModeWindow kModeWindows[] = {
    {5, "InGamePVETargetWindow", true, ModeWindow::Opens::Animated, ModeWindow::Arguments::Players},
    {6, "IngameTopBattleInfoWindow", true, ModeWindow::Opens::Animated, ModeWindow::Arguments::Clock},
    {7, "PVEWeaponSelectWindow", true, ModeWindow::Opens::ByScript},
    {13, "IngameRewardWindow", true, ModeWindow::Opens::Animated, ModeWindow::Arguments::Clock},
    {14, "InGamePartsWindow", true, ModeWindow::Opens::Animated},
    {15, "InGameTeamInfoWindow", true, ModeWindow::Opens::Animated, ModeWindow::Arguments::Players},
    {16, "IngameRunnerWindow", true, ModeWindow::Opens::Animated},
    {17, "IngameOpenShowWindow", true, ModeWindow::Opens::Immediately},
    {18, "PVESkillBarWindow", false, ModeWindow::Opens::Immediately},
    {19, "IngamePVEBaseWindow", false, ModeWindow::Opens::Immediately},
    {20, "IngamePVELuckyWheelWindow", false, ModeWindow::Opens::Animated},
    {21, "IngamePVESkillUnlockWindow", false, ModeWindow::Opens::Immediately},
};

/// Returns null if there is no window with this index.
inline const ModeWindow* FindModeWindow(int32_t index) {
    const auto* found = std::ranges::find(kModeWindows, index, &ModeWindow::index);
    return found == std::end(kModeWindows) ? nullptr : found;
}

}  // namespace Quillory
