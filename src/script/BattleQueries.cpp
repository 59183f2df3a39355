#include "battle/PVE2GamePlayConstant.h"
#include "battle/UtilState.h"
#include "battle/combat/skills/SkillTexts.h"
#include "core/Settings.h"
#include "core/lua/binding/ScriptExport.h"
#include "engine/application/Application.h"
#include "script/LobbyState.h"

namespace Quillory {

namespace {

LobbyState& Lobby() {
    return Runtime::State<LobbyState>();
}

/// Returns whether an amount, such as the player's money, has grown since the last call. If so, the lobby animates the
/// amount.
bool isNeedPlayAnimation(int32_t index, int32_t num) {
    std::vector<int32_t>& amounts = Lobby().MoneyNum;
    if (index < 0 || index >= 9 || index >= std::ssize(amounts)) return false;
    const int32_t last = std::exchange(amounts[index], num);
    return last != -1 && last < num;
}

bool isNeedPlayBattlePassRankAnimation(int32_t exp, int32_t level, int32_t boxCount) {
    return Lobby().BattlePassNum != std::vector{exp, level, boxCount};
}

void SetPlayerBattlePassRank(int32_t exp, int32_t level, int32_t boxCount) {
    Lobby().BattlePassNum = {exp, level, boxCount};
}

int32_t GetKillValue() {
    return Lobby().killNum;
}

/// Counts a kill if `value` is 1; any other value resets the counter.
void SetKillValue(int32_t value) {
    Lobby().killNum = value == 1 ? Lobby().killNum + 1 : 0;
}

/// Returns the settings "autoplay" and "test-server". Scripts have no access to other settings.
std::tuple<std::string, std::string> GetTestSettings() {
    return {Settings::Get("autoplay"), Settings::Get("test-server")};
}

/// In an automatic run (setting "autoplay"), quits the game with an error code. Otherwise does nothing.
void FailAutoplay(const std::string& why) {
    if (!Settings::Get("autoplay").empty()) Application::Fail(why);
}

}  // namespace

// Scripts call these functions as `Util.GetSkillDesc` and so on, and can read and write the fields of the game's state,
// such as `Util.MoneyNum`.
SCRIPT_TABLE(Util) {
    exports.Function<&GetSkillDesc>();
    exports.Function<&GetSkillParams>();
    exports.Function<&GetSkillDurationTimme>();
    exports.Function<&PVE2GamePlayConstant::IsPVESkillId>();
    exports.Function<&PVE2GamePlayConstant::IsPVESkillItemId>();
    exports.Function<&PVE2GamePlayConstant::IsBuffId>();
    exports.Function<[] { return SharedWithScripts().isInDizzy; }>("GetDizzyValue");
    exports.Function<[](bool value) { SharedWithScripts().isInDizzy = value; }>("SetDizzyValue");
    exports.Function<[] { return SharedWithScripts().totalDamage; }>("GetTotalDamage");
    exports.Function<[](int32_t value) { SharedWithScripts().totalDamage = value; }>("SetTotalDamage");
    exports.Function<&GetKillValue>();
    exports.Function<&SetKillValue>();
    exports.Function<&isNeedPlayAnimation>();
    exports.Function<&isNeedPlayBattlePassRankAnimation>();
    exports.Function<&SetPlayerBattlePassRank>();
    exports.Function<&GetTestSettings>();
    exports.Function<&FailAutoplay>();

    exports.GameStateProperty<&LobbyState::isAllMap>();
    exports.GameStateProperty<&LobbyState::bOpenBattlePassTask>();
    exports.GameStateProperty<&LobbyState::bIsNewSeason>();
    exports.GameStateProperty<&LobbyState::port>();
    exports.GameStateProperty<&LobbyState::MoneyNum>();
    exports.GameStateProperty<&LobbyState::BattlePassNum>();
    exports.GameStateProperty<&UtilState::isSceneInitOver>();
    exports.GameStateProperty<&UtilState::openOcclusionCulling>();
    exports.GameStateProperty<&UtilState::hitHeadCount>();
    exports.GameStateProperty<&UtilState::audioIndex>();
    exports.GameStateProperty<&UtilState::lobbyId>();
    exports.GameStateProperty<&UtilState::playerId>();
}

}  // namespace Quillory
