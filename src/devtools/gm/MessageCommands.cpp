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

// Commands that send a message to a server. Each command has an action, which converts the words of the line to the
// message. The words are counted from 1, and word 1 is the command itself. All commands are described in
// docs/devtools.md.

namespace {

using namespace PbProtocol;
using Action = std::function<void(const Line&)>;

/// Returns an action that creates a message, lets `fill` set its fields, and sends it with this ID.
template <class Message>
Action SendsFilled(std::type_identity_t<RequestId<Message>> id, void (*fill)(Message&, const Line&)) {
    return [id, fill](const Line& line) {
        PooledMessage<Message> message = ProtoFactory::Get<Message>();
        fill(*message, line);
        Send(std::move(message), id);
    };
}

/// The same for messages that always have the same ID.
template <class Message>
Action SendsFilled(void (*fill)(Message&, const Line&)) {
    return SendsFilled<Message>(RequestId<Message>(), fill);
}

/// Returns an action that sends a message without setting any fields.
template <class Message>
Action SendsEmpty(RequestId<Message> id = {}) {
    return SendsFilled<Message>(id, [](Message&, const Line&) {});
}

/// `Owner<&Message::field>` is `Message`.
template <class Message, class Field>
Message OwnerOf(Field Message::*);
template <auto kField>
using Owner = decltype(OwnerOf(kField));

/// Returns an action that fills the given fields of a message with the words after the command, and sends the message.
template <auto kFirst, auto... kOthers>
Action Sends(RequestId<Owner<kFirst>> id = {}) {
    return SendsFilled<Owner<kFirst>>(
        id, [](Owner<kFirst>& m, const Line& line) { line.Read(2, m.*kFirst, m.*kOthers...); });
}

/// Returns an action that fills the given fields of a message with the words after the command, sets the message's
/// `playerId` to the local player, and sends the message.
template <auto kFirst, auto... kOthers>
Action SendsWithPlayerId() {
    return SendsFilled<Owner<kFirst>>([](Owner<kFirst>& m, const Line& line) {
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

/// Forwards the command itself and up to two arguments to the battle server.
void ForwardToBattle(const Line& line) {
    C2BattleCommand message;
    line.Read(1, message.command, message.param1, message.param2);
    Send(message);
}

// The functions below fill messages for the commands that need more than `Sends`. `Line::Read` assigns consecutive
// words to the given fields.

void FillTeamer(TeamerReq& m, const Line& line) {
    TeamerData& teamer = m.teamerData.Make();
    line.Read(3, teamer.playerId, teamer.userUnique);
}

void FillFriendAnswer(FriendRet& m, const Line& line) {
    line.Read(3, m.retCode, m.friendData.Make().playerId);
    if (line.Has(4)) Debug::LogError("{0}", m.friendData->playerId);
}

void FillTeamAnswer(TeamDataRet& m, const Line& line) {
    // The command has no words for the lobby and the scene, so these have fixed values.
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

// Word 2 is the name of the subcommand, so the arguments start with word 3.

// clang-format off
/// The subcommands of "tf", such as "tf find PLAYER [NAME]". Each entry contains its name, the number of words in the
/// line, including "tf", and an action that sends a message. The message's ID is omitted if this type of message has
/// only one. `Line::Read` leaves fields unchanged for which the line has no word.
Action FriendCommands() {
    return Subcommands({
        {"find", MinWords(3), SendsFilled<FriendData>(MSGID_C2LOBBY_FIND_PLAYER_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId, m.userName); })},
        {"add", MinWords(3), SendsFilled<FriendData>(MSGID_C2LOBBY_ADD_FRIEND_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId, m.userUnique); })},
        // Answer a friend request.
        {"addres", MinWords(3), SendsFilled(&FillFriendAnswer)},
        // Request the list of friends.
        {"push", MinWords(2), SendsEmpty<EmptyMsg>(MSGID_C2LOBBY_PUSH_FRIEND_REQ)},
        // Request the current status of a temporary friend.
        {"pushtemp", MinWords(3), SendsFilled<FriendDataList>([](FriendDataList& m, const Line& line) {
            m.friendDataList = {FriendData{.playerId = Line::Parse<int64_t>(line.Text(3))}};
        })},
        {"del", MinWords(3), SendsFilled<FriendData>(MSGID_C2LOBBY_REMOVE_FRIEND_REQ,
            [](FriendData& m, const Line& line) { line.Read(3, m.playerId); })},
    });
}

/// The subcommands of "tm", such as "tm kick PLAYER ACCOUNT". The entries are like those of `FriendCommands`.
Action TeamCommands() {
    return Subcommands({
        {"invi", MinWords(4), SendsFilled(MSGID_C2LOBBY_INVITE_TEAM_REQ, &FillTeamer)},
        {"invires", MinWords(5), SendsFilled(&FillTeamAnswer)},
        {"kick", MinWords(4), SendsFilled(MSGID_C2LOBBY_KICK_TEAMER_REQ, &FillTeamer)},
        {"quit", MinWords(4), SendsFilled(MSGID_C2LOBBY_QUIT_TEAMER_REQ, &FillTeamer)},
        // "tm updateteamer CODE STATUS" changes the player's status in the team.
        {"updateteamer", MinWords(4), SendsFilled<TeamerReq>(MSGID_C2LOBBY_UPDATE_TEAMER,
            [](TeamerReq& m, const Line& line) { line.Read(3, m.retCode, m.teamerData.Make().status); })},
        // "tm updateteam CODE SCENE" changes the team's map.
        {"updateteam", MinWords(4), SendsFilled<TeamData>(
            [](TeamData& m, const Line& line) { line.Read(3, m.retCode, m.sceneTblId); })},
        {"startmatch", MinWords(2), SendsEmpty<TeamerReq>(MSGID_C2LOBBY_TEAM_MATCH_REQ)},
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
        {"addweaponchip", MinWords(2), Sends<&C2LobbyAddWeaponExp::weaponId>()},
        {"hangup", MinWords(1), SendsEmpty<C2LobbyAutoHangUpReceiveReq>()},
        {"additem", MinWords(3), Sends<&Item::itemId, &Item::itemNum>()},
        {"addweapon", MinWords(2), Sends<&C2LobbyAddWeapon::weaponskinId>()},
        {"addexp", MinWords(2), Sends<&C2LobbyAddPlayerExp::exp>()},
        {"pveid", Words(2), Sends<&C2LobbySetCurPveIdReq::curPveId>()},
        {"addallpskill", MinWords(2), Sends<&C2LobbyAddAllPskillReq::count>()},
        {"bind", MinWords(3), Sends<&Binding::userCurUnique, &Binding::userBindUnique>()},
        {"change", MinWords(3), Sends<&Change::userCurUnique, &Change::userChangeUnique>()},
        {"addchestchip", MinWords(2), Sends<&C2LobbyAddChest::count>(MSGID_C2LOBBY_ADD_CHEST_CHIP_COUNT_REQ)},
        {"addchest", MinWords(2), Sends<&C2LobbyAddChest::count>(MSGID_C2LOBBY_ADD_CHEST_COUNT_REQ)},
        {"endtask", MinWords(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_END_TASK_REQ)},
        {"gettask", MinWords(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_GET_TASK_REQ)},
        {"endnovicetask", Words(2), Sends<&C2LobbyEndTask::taskId>(MSGID_C2LOBBY_SET_NOVICE_TASKEND_REQ)},
        {"refreshtask", MinWords(2), Sends<&C2LobbyRefreshTask::weekDay>()},
        {"entermap", MinWords(2), SendsFilled(MSGID_C2LOBBY_STARTBATTLE_REQ, &FillStartBattle)},
        {"ad", MinWords(2), SendsWithPlayerId<&Ad::sourceType, &Ad::adState, &Ad::exclusiveId>()},
        {"cancel", MinWords(1), SendsFilled<Cancel>([](Cancel& m, const Line&) { m.playerId = LocalPlayerId(); })},
        {"getplayerinfo", Words(2), SendsFilled(&FillPlayerInfo)},
        {"addzan", Words(3), SendsFilled(&FillOwnApplause)},
        {"applaud", Words(3), SendsFilled(&FillApplause)},
        {"addrank", Words(2), SendsWithPlayerId<&C2LobbyAddBattlePassRank::addNum>()},
        {"wl", MinWords(2), Sends<&Level::level, &Level::weaponSkinId>()},
        {"condtask", Words(3), Sends<&C2LobbyGMTaskCond::condType, &C2LobbyGMTaskCond::addValue>()},
        {"addactivethemescore", Words(3), SendsWithPlayerId<&Theme::themeIndex, &Theme::addScore>()},
        {"addfaveranum", Words(3), Sends<&Favor::friendId, &Favor::addValue>()},
        {"zx", Words(2), Sends<&C2LobbyDeleteAccountReq::playerId>()},
        {"gmleague", Words(4), Sends<&League::cfgId, &League::winNum, &League::failNum>()},
        {"gift", MinWords(2), Sends<&C2LobbyCdkeyReq::cdkey>()},
        {"usecdkey", Words(2), Sends<&C2LobbyCdkeyReq::cdkey>()},
        {"loginfund", Words(4), Sends<&Fund::cfgId, &Fund::rewardCount, &Fund::loginDay>()},
        {"tf", MinWords(2), FriendCommands()},
        {"tm", MinWords(2), TeamCommands()},

        {"wd", MinWords(2), SendsWithPlayerId<&Watch::sourceType, &Watch::sceneId>()},
        {"tgoal", MinWords(3), Sends<&Goal::playerIndex, &Goal::doorCamp>()},
        {"adp", MinWords(3), &ForwardToBattle},
        {"acw", MinWords(2), [](const Line& line) { SendBattleCommand(line.Text(1), line.Integer(2)); }},
        {"acp", MinWords(3), &ForwardToBattle},
        {"addhp", Words(2), [](const Line& line) { SendBattleCommand("hp", line.Integer(2)); }},
        {"cw", Words(3), Sends<&Weapon::actorIndex, &Weapon::weaponSkinId>(MSGID_C2BATTLE_PVECHANGE_WEAPON_REQ)},
        {"sta", Words(4), Sends<&Select::index, &Select::selectIndex, &Select::followIndex>()},
        {"cca", Words(4), Sends<&Unselect::index, &Unselect::selectIndex, &Unselect::followIndex>()},
    };
    return kCommands;
}
// clang-format on

void SendToServer(const Line& line) {
    const auto* stages = Manager::Get<StageManager>();
    const bool inBattle =
        stages && stages->GetCurrentStageName() == Runtime::State<GlobalConst>().BattleStage.StageName;
    const bool isLobbyCommand = line.Text(1) == "time" || line.Text(1) == "atime";
    if (inBattle && !isLobbyCommand) {
        ForwardToBattle(line);
    } else {
        Send(C2LobbyCommand{.command = line.FullText()});
    }
}

void SendBattleCommand(const std::string& command, int32_t param1) {
    Send(C2BattleCommand{.command = command, .param1 = param1});
}

void SendAllMap(bool isOpen) {
    Send(Lobby2COpenAllMap{.isOpen = isOpen});
}

}  // namespace Quillory::Gm
