#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Quillory {

/// What the scripts keep in `Util` for the whole run: `Runtime::State<LobbyNotes>()`.
struct LobbyNotes {
    bool isAllMap = false;
    bool bOpenBattlePassTask = false;
    bool bIsNewSeason = false;
    std::optional<std::string> port;
    int32_t killNum = 0;
    /// The amounts that the lobby last showed; -1 for none.
    std::vector<int32_t> MoneyNum = std::vector(9, -1);
    /// Experience, level and boxes of the battle pass, as last shown.
    std::vector<int32_t> BattlePassNum = {-1, -1, -1};
};

}  // namespace Quillory
