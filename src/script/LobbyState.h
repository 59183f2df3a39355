#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Quillory {

/// Values that scripts store in `Util` until the game quits. In C++, use `Runtime::State<LobbyState>()`.
struct LobbyState {
    bool isAllMap = false;
    bool bOpenBattlePassTask = false;
    bool bIsNewSeason = false;
    std::optional<std::string> port;
    int32_t killNum = 0;
    /// Amounts last shown in the lobby, such as money; -1 if not shown yet.
    std::vector<int32_t> MoneyNum = std::vector(9, -1);
    /// Battle pass experience, level and number of boxes last shown in the lobby.
    std::vector<int32_t> BattlePassNum = {-1, -1, -1};
};

}  // namespace Quillory
