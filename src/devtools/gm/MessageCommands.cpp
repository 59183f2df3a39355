#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "devtools/gm/GmCommands.h"
#include "engine/base/Debug.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"
#include "protocol/messages/Match.h"
#include "protocol/messages/Team.h"
#include "ui/framework/stages/StageManager.h"

namespace Quillory::Gm {

namespace {

using namespace PbProtocol;
using Action = std::function<void(const Line&)>;

template <class Message>
Action Fills(std::type_identity_t<RequestId<Message>> id, void (*fill)(Message&, const Line&)) {
    return [id, fill](const Line& line) {
        PooledMessage<Message> message = ProtoFactory::Get<Message>();
        fill(*message, line);
        Send(std::move(message), id);
    };
}

template <class Message>
Action Fills(void (*fill)(Message&, const Line&)) {
    return Fills<Message>(RequestId<Message>(), fill);
}

template <class Message>
Action SendsEmpty(RequestId<Message> id = {}) {
    return Fills<Message>(id, [](Message&, const Line&) {});
}

template <class Message, class Field>
Message OwnerOf(Field Message::*);
template <auto kField>
using Owner = decltype(OwnerOf(kField));

/// Returns an action that fills the given fields of a message with the words after the command, and sends the message.
template <auto kFirst, auto... kOthers>
Action Sends(RequestId<Owner<kFirst>> id = {}) {
    return Fills<Owner<kFirst>>(id, [](Owner<kFirst>& m, const Line& line) { line.Read(2, m.*kFirst, m.*kOthers...); });
}

/// Returns an action that fills the given fields of a message with the words after the command, sets the message's
/// `playerId` to the local player, and sends the message.
template <auto kFirst, auto... kOthers>
Action SendsWithPlayerId() {
    return Fills<Owner<kFirst>>([](Owner<kFirst>& m, const Line& line) {
        m.playerId = LocalPlayerId();
        line.Read(2, m.*kFirst, m.*kOthers...);
    });
}

/// Returns an action that runs the subcommand named by the second word.
Action Subcommands(std::vector<GmCommand> commands) {
    return [commands](const Line& line) {
        const auto found = std::ranges::find(commands, line.Text(2), &GmCommand::name);
        found == commands.end() ? Debug::LogWarning("GM: unknown subcommand of {0}", line.Text(1)) : found->Run(line);
    };
}

void FillWordsAsCommand(C2BattleCommand& m, const Line& line) {
    line.Read(1, m.command, m.param1, m.param2);
}

void FillTeamer(TeamerReq& m, const Line& line) {
    TeamerData& teamer = m.teamerData.Make();
    line.Read(3, teamer.playerId, teamer.userUnique);
}

void FillFriendAnswer(FriendRet& m, const Line& line) {
    line.Read(3, m.retCode, m.friendData.Make().playerId);
    if (line.Has(4)) Debug::LogError("{0}", m.friendData->playerId);
}

void FillTeamAnswer(TeamDataRet& m, const Line& line) {
    TeamerData teamer{.lobbyId = 2588681};
    line.Read(3, m.retCode, teamer.playerId, teamer.userUnique);
    m.sceneTblId = 18;
    m.teamerDatas = {teamer};
}

void FillStartBattle(C2LobbyStartBattleReq& m, const Line& line) {
    line.Read(2, m.sceneTblId);
    for (size_t word = 3; word <= 5 && line.Has(word); ++word) m.pveWeaponIds.push_back(line.Integer(word));
}

void FillPlayerInfo(OthersAndRedisGerPlayerAllInfoReq& m, const Line& line) {
    line.Read(2, m.targetPlayerId);
    m.playerBasicFlag = m.playerBattleFlag = m.playerActorEquipFlag = m.playerSocailAddNumFlag = 0;
    m.selfPlayerId = LocalPlayerId();
}

void FillOwnApplause(LobbyPlayerSocialData& m, const Line& line) {
    line.Read(2, m.targetPlayerId, m.userUnique);
    m.playerId = LocalPlayerId();
    m.applaudNum = 1;
}

void FillApplause(LobbyPlayerSocialData& m, const Line& line) {
    line.Read(2, m.playerId, m.targetPlayerId);
    m.applaudNum = 1;
}

// clang-format off
Action FriendCommands() {
    return Subcommands({
        {"find", AtLeast(3), Fills<FriendData>(MSGID_C2LOBBY_FIND_PLAYER_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId, m.userName); })},
        {"add", AtLeast(3), Fills<FriendData>(MSGID_C2LOBBY_ADD_FRIEND_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId, m.userUnique); })},
        {"addres", AtLeast(3), Fills(&FillFriendAnswer)},
        {"push", AtLeast(2), SendsEmpty<EmptyMsg>(MSGID_C2LOBBY_PUSH_FRIEND_REQ)},
        {"pushtemp", AtLeast(3), Fills<FriendDataList>([](FriendDataList& m, const Line& line) {
            m.friendDataList = {FriendData{.playerId = Line::Parse<int64_t>(line.Text(3))}};
        })},
        {"del", AtLeast(3), Fills<FriendData>(MSGID_C2LOBBY_REMOVE_FRIEND_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId); })},
    });
}

Action TeamCommands() {
    return Subcommands({
        {"invi", AtLeast(4), Fills(MSGID_C2LOBBY_INVITE_TEAM_REQ, &FillTeamer)},
        {"invires", AtLeast(5), Fills(&FillTeamAnswer)},
        {"kick", AtLeast(4), Fills(MSGID_C2LOBBY_KICK_TEAMER_REQ, &FillTeamer)},
        {"quit", AtLeast(4), Fills(MSGID_C2LOBBY_QUIT_TEAMER_REQ, &FillTeamer)},
        {"updateteamer", AtLeast(4), Fills<TeamerReq>(MSGID_C2LOBBY_UPDATE_TEAMER,
            [](TeamerReq& m, const Line& line) { line.Read(3, m.retCode, m.teamerData.Make().status); })},
        {"updateteam", AtLeast(4), Fills<TeamData>(
            [](TeamData& m, const Line& line) { line.Read(3, m.retCode, m.sceneTblId); })},
        {"startmatch", AtLeast(2), SendsEmpty<TeamerReq>(MSGID_C2LOBBY_TEAM_MATCH_REQ)},
    });
}

}  // namespace

std::span<const GmCommand> MessageCommands() {
    using Item = C2LobbyAddItemReq;
    using Binding = C2LobbyBindAccountReq;
    using Change = C2LobbyChangeAccountReq;
    using Ad = C2LobbyRewardAdShowCompleteReq;
    using Level = Lobby2CGMChangeWeaponLevel;
    using Theme = Lobby2ActiveThemeScoreAdd;
    using Favor = AddFavorabilityData;
    using League = Lobby2CLeagueGM;
    using Fund = C2LobbyLoginFundGM;
    using Cancel = Lobby2MatchCancleMatchReq;
    using Watch = C2BattleWatchAdReq;
    using Goal = C2BattleFootballGoalReq;
    using Weapon = C2BattleActorChangeWeaponReq;
    using Select = C2BattleSelectAreaReq;
    using Unselect = C2BattleCancelAreaReq;
    static const GmCommand kCommands[] = {
        {"addweaponchip", AtLeast(2), Sends<&C2LobbyAddWeaponExp::weaponId>()},
        {"hangup", AtLeast(1), SendsEmpty<C2LobbyAutoHangUpReceiveReq>()},
        {"additem", AtLeast(3), Sends<&Item::itemId, &Item::itemNum>()},
        {"addweapon", AtLeast(2), Sends<&C2LobbyAddWeapon::weaponskinId>()},
        {"addexp", AtLeast(2), Sends<&C2LobbyAddPlayerExp::exp>()},
        {"pveid", Exactly(2), Sends<&C2LobbySetCurPveIdReq::curPveId>()},
        {"addallpskill", AtLeast(2), Sends<&C2LobbyAddAllPskillReq::count>()},
        {"bind", AtLeast(3), Sends<&Binding::userCurUnique, &Binding::userBindUnique>()},
        {"change", AtLeast(3), Sends<&Change::userCurUnique, &Change::userChangeUnique>()},
        {"addchestchip", AtLeast(2), Sends<&C2LobbyAddChest::count>(MSGID_C2LOBBY_ADD_CHEST_CHIP_COUNT_REQ)},
        {"addchest", AtLeast(2), Sends<&C2LobbyAddChest::count>(MSGID_C2LOBBY_ADD_CHEST_COUNT_REQ)},
        {"endtask", AtLeast(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_END_TASK_REQ)},
        {"gettask", AtLeast(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_GET_TASK_REQ)},
        {"endnovicetask", Exactly(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_SET_NOVICE_TASKEND_REQ)},
        {"refreshtask", AtLeast(2), Sends<&C2LobbyRefreshTask::weekDay>()},
        {"entermap", AtLeast(2), Fills(MSGID_C2LOBBY_STARTBATTLE_REQ, &FillStartBattle)},
        {"ad", AtLeast(2), SendsWithPlayerId<&Ad::sourceType, &Ad::adState, &Ad::exclusiveId>()},
        {"cancel", AtLeast(1), Fills<Cancel>([](Cancel& m, const Line&) { m.playerId = LocalPlayerId(); })},
        {"getplayerinfo", Exactly(2), Fills(&FillPlayerInfo)},
        {"addzan", Exactly(3), Fills(&FillOwnApplause)},
        {"applaud", Exactly(3), Fills(&FillApplause)},
        {"addrank", Exactly(2), SendsWithPlayerId<&C2LobbyAddBattlePassRank::addNum>()},
        {"wl", AtLeast(2), Sends<&Level::level, &Level::weaponSkinId>()},
        {"condtask", Exactly(3), Sends<&C2LobbyGMTaskCond::condType, &C2LobbyGMTaskCond::addValue>()},
        {"addactivethemescore", Exactly(3), SendsWithPlayerId<&Theme::themeIndex, &Theme::addScore>()},
        {"addfaveranum", Exactly(3), Sends<&Favor::friendId, &Favor::addValue>()},
        {"zx", Exactly(2), Sends<&C2LobbyDeleteAccountReq::playerId>()},
        {"gmleague", Exactly(4), Sends<&League::cfgId, &League::winNum, &League::failNum>()},
        {"gift", AtLeast(2), Sends<&C2LobbyCdkeyReq::cdkey>()},
        {"usecdkey", Exactly(2), Sends<&C2LobbyCdkeyReq::cdkey>()},
        {"loginfund", Exactly(4), Sends<&Fund::cfgId, &Fund::rewardCount, &Fund::loginDay>()},
        {"tf", AtLeast(2), FriendCommands()},
        {"tm", AtLeast(2), TeamCommands()},

        {"wd", AtLeast(2), SendsWithPlayerId<&Watch::sourceType, &Watch::sceneId>()},
        {"tgoal", AtLeast(3), Sends<&Goal::playerIndex, &Goal::doorCamp>()},
        {"adp", AtLeast(3), Fills(&FillWordsAsCommand)},
        {"acw", AtLeast(2), [](const Line& line) { SendBattleCommand(line.Text(1), line.Integer(2)); }},
        {"acp", AtLeast(3), Fills(&FillWordsAsCommand)},
        {"addhp", Exactly(2), [](const Line& line) { SendBattleCommand("hp", line.Integer(2)); }},
        {"cw", Exactly(3), Sends<&Weapon::actorIndex, &Weapon::weaponSkinId>(MSGID_C2BATTLE_PVECHANGE_WEAPON_REQ)},
        {"sta", Exactly(4), Sends<&Select::index, &Select::selectIndex, &Select::followIndex>()},
        {"cca", Exactly(4), Sends<&Unselect::index, &Unselect::selectIndex, &Unselect::followIndex>()},
    };
    return kCommands;
}
// clang-format on

void SendToServer(const Line& line) {
    const auto* stages = Manager::Get<StageManager>();
    const bool inBattle =
        stages && stages->GetCurrentStageName() == Runtime::State<GlobalConst>().BattleStage.StageName;
    if (inBattle && line.Text(1) != "time" && line.Text(1) != "atime") {
        return Fills(&FillWordsAsCommand)(line);
    }
    Send(C2LobbyCommand{.command = line.FullText()});
}

void SendBattleCommand(const std::string& command, int32_t param1) {
    Send(C2BattleCommand{.command = command, .param1 = param1});
}

void SendAllMap(bool isOpen) {
    Send(Lobby2COpenAllMap{.isOpen = isOpen});
}

}  // namespace Quillory::Gm
