#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/update/VersionUpdateUtil.h"
#include "battle/AISwitchComponent.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/UtilState.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/ViewRotationSpeeds.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "battle/weapons/camera/GyroAnimationController.h"
#include "core/collections/ArrayPool.h"
#include "core/events/RaiseEvent.h"
#include "core/log/GameDebug.h"
#include "core/lua/LuaManager.h"
#include "core/profiling/ProfilerFactory.h"
#include "core/profiling/SnapshotMemory.h"
#include "core/tasks/CoroutineManager.h"
#include "devtools/gm/GmCommands.h"
#include "engine/application/Screen.h"
#include "engine/files/Preferences.h"
#include "engine/shapes/ShapeDrawer.h"
#include "engine/text/TextGenerator.h"
#include "engine/time/Time.h"
#include "net/sockets/ByteBufferPool.h"
#include "platform/channel/LocalSDKManager.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/pool/ProtoFactory.h"
#include "protocol/profile/ProfileManager.h"
#include "script/LobbyState.h"
#include "script/NewSkins.h"
#include "script/VersionQueries.h"

namespace Quillory::Gm {

// The handlers of the commands. The words of a line are counted from 1, and word 1 is the command itself. All commands
// are described in docs/devtools.md.

namespace {

/// Returns the handler of a command that sets a switch of the bots' AI. The switch is turned on if the command's
/// argument equals `on`; any other argument turns it off.
std::function<void(const Line&)> SetsAISwitch(bool AISwitchComponent::*member, const char* on) {
    return [=](const Line& line) {
        const FightGame* battle = GetFightGame();
        AISwitchComponent* switches = battle ? battle->aIModule().GetSingleEntity().aiSwtichComponent() : nullptr;
        if (switches) switches->*member = line.Text(2) == on;
    };
}

bool IsOn(const Line& line) {
    return line.Text(2) != "0";
}

void SetParkourInput(const Line& line) {
    const GameEntity* player = LocalPlayer();
    if (player && player->inputComponent()) player->inputComponent()->isContinuous = IsOn(line);
}

void SetAllMap(const Line& line) {
    Runtime::State<LobbyState>().isAllMap = IsOn(line);
    SendAllMap(IsOn(line));
}

void SetPanRange(const Line& line) {
    const float range = line.Decimal(2);
    if (auto* pan = SceneObject::FindObjectOfType<GyroAnimationController>()) pan->m_fAngleRange = range;
}

void SetCameraSmoothing(const Line& line) {
    OperatorControllerNew& aim = OperatorControllerNew::Instance();
    ViewRotationSpeeds& speeds = Runtime::State<ViewRotationSpeeds>();
    line.Read(2, aim._Smoothing, speeds.RotSpeedX_, speeds.RotSpeedY_, aim._RotInitLen);
}

/// Handles "inputm M [MIN] [MAX]", which changes how much faster the view turns when the player drags quickly. An
/// argument that isn't a number leaves its factor unchanged.
void SetDragFactors(const Line& line) {
    OperatorControllerNew& aim = OperatorControllerNew::Instance();
    size_t word = 2;
    for (float* factor : {&OperatorController::Instance().M, &aim.Mmin, &aim.Mmax}) {
        if (line.Has(word)) *factor = ParseDecimal<float>(line.Text(word++)).value_or(*factor);
    }
}

/// Handles "meshanim KIND". If KIND is 1, monsters are animated by swapping their meshes, otherwise in a shader.
void SetMonsterAnimator(const Line& line) {
    const auto kind = ParseInteger<int32_t>(line.Text(2));
    if (!kind) return;
    PVE2GamePlayConstant::Get().ShaderAnimatorFlagControl = true;
    PVE2GamePlayConstant::Get().MonsterUseShaderAnimator = *kind != 1;
}

/// Handles "texturelevel 1", which selects textures with a low resolution. Any other word selects the high resolution.
void SetTextureLevel(const Line& line) {
    const bool isLow = line.Text(2) == "1";
    Bundles::IsTextureHigh(!isLow);
}

/// Handles "setscreen HEIGHT", which has two effects: it lowers the resolution to this height in pixels, and makes the
/// game run in fixed steps of 0.05 seconds.
void SetScreen(const Line& line) {
    const int32_t requestedHeight = line.Integer(2);
    if (requestedHeight <= 0) throw InvalidNumber{line.Text(2)};

    constexpr float kStepSeconds = 0.05f;
    Time::SetFixedDeltaTime(kStepSeconds);
    Time::SetMaximumDeltaTime(2 * kStepSeconds);

    // Keep the proportions of the display.
    const Resolution display = Screen::DisplaySize();
    const int height = std::min(display.height, requestedHeight);
    const int width = ToInt(static_cast<float>(display.width) / display.height * height);
    Screen::SetResolution(width, height);
    BattleValues().ScreenCenter = Vector2(Screen::Width(), Screen::Height()) / 2;
    // Only a notice, despite its level.
    Debug::LogError("Screen.SetScaleScreenResolution({0},{1})", width, height);
}

void ClearSkinMarkers(const Line&) {
    ResetShowNewData();
    Preferences::SetString(ShowNewDataKey(), "");
}

void SetNoviceDay(const Line& line) {
    Preferences::SetInt(Format("GM_NoviceTaskDay{0}", LocalPlayerId()), line.Integer(2));
}

void ResetChosenMaps(const Line&) {
    auto* tables = Manager::Get<ProfileManager>();
    const size_t modes = tables ? tables->GetGameModeInfosInfos().size() : 0;
    for (size_t i = 1; i <= modes; ++i) Preferences::SetString(Format("gameModel{0}", i), std::to_string(i));
}

void TakeSnapshot(const Line&) {
    if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(SnapshotMemory::TakeSnapshot());
}

void LogTextPool(const Line&) {
    if (const auto* pool = ArrayPool<TextGenerator::CharacterInfo>::Shared()) pool->LogPoolState();
}

const ServerItemData* FirstServerOfType(const std::string& type) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const bool downloaded = !update.PersistentData.ServerTypeMap.empty();
    const auto& lists = (downloaded ? update.PersistentData : update.StreamingVersionData).ServerTypeMap;
    const auto list = lists.find(type);
    return list == lists.end() || list->second.ServerInfoList.empty() ? nullptr : &list->second.ServerInfoList[0];
}

/// Handles two forms of the command "url", which connects the game to other servers:
/// - "url SERVER CHAT" contains the addresses of the lobby server and the chat server.
/// - "url TYPE" selects the first server of this type in the server list.
void SwitchServer(const Line& line) {
    const bool containsAddresses = line.Has(3);
    ServerItemData server;
    if (containsAddresses) {
        server.ServerUrl = line.Text(2);
        server.ChatUrl = line.Text(3);
    } else {
        const ServerItemData* listed = FirstServerOfType(line.Text(2));
        if (!listed) return Debug::LogWarning("GM url: no servers of that type");
        server.ServerUrl = listed->ServerUrl;
        server.ChatUrl = listed->ChatUrl;
    }

    // The connection is made by the game's scripts, which expect the server as JSON.
    if (auto* scripts = Manager::Get<LuaManager>()) {
        scripts->CallFunction("ChangeCurrentServerInfo", PrintServerItem(server));
    }
}

void EndGuide(const Line&) {
    if (auto* scripts = Manager::Get<LuaManager>()) scripts->CallFunction("GuideManager.SaveAllPass");
}

void BindAccount(const Line& line) {
    const int32_t type = line.Integer(2);
    if (LocalSDKManager* channel = LocalSDKManager::Instance()) channel->SignInOnBindAccount(type);
}

void SetWeather(const Line& line) {
    const int32_t weather = line.Integer(2);
    if (auto* scene = GetSceneComponent<SceneComponent>()) scene->SetWeather(weather);
}

void ShowPing(const Line& line) {
    RaiseEvent(Quillory_ECS_UI_RefreshPing, [ping = line.Integer(2)](EvtParam& param) { param.iParam = ping; });
}

/// Handles two forms of the command "recoil", which changes the recoil curve of the player's weapon. The operators are
/// `+`, `-`, `*`, `/` and `#`, which sets the value.
/// - "recoil all AXIS OPERATOR NUMBER" changes all points. AXIS is "x", "y" or "all".
/// - "recoil points POINTS OPERATORS VALUES" changes some points. Each argument is a list, separated by "|". POINTS are
///   indices, and each item of VALUES consists of four numbers, for the point's minimum x, maximum x, minimum y and
///   maximum y: "recoil points 0|1 + 1,1,0,0|2,2,0,0". If there are fewer operators or values than points, the last one
///   is used for the remaining points.
void EditRecoil(const Line& line) {
    const GameEntity* player = LocalPlayer();
    ScreenAimingComponent* aiming = player ? player->screenAimingComponent() : nullptr;
    if (!aiming) return;

    const std::string& form = line.Text(2);
    if (form.starts_with("all")) {
        aiming->ChangeRecoiDataAllPoint(line.Text(4), line.Text(3), line.Decimal(5));
    } else if (form.starts_with("points")) {
        const auto points = SplitFields(line.Text(3), '|');
        const auto operators = SplitFields(line.Text(4), '|');
        const auto values = SplitFields(line.Text(5), '|');
        for (size_t i = 0; i < points.size(); ++i) {
            aiming->ChangeRecoiDataPoint(operators[std::min(i, operators.size() - 1)],
                                         values[std::min(i, values.size() - 1)], Line::Parse<int32_t>(points[i]));
        }
        // Show the new curve. In the other form, `ChangeRecoiDataAllPoint` has already done this.
        aiming->EditorDrawCurve();
    }
}

}  // namespace

std::span<const GmCommand> LocalCommands() {
    static const GmCommand kCommands[] = {
        {"ai", MinWords(2), SetsAISwitch(&AISwitchComponent::Switch, /*on=*/"1")},
        {"move", MinWords(2), SetsAISwitch(&AISwitchComponent::StopMove, /*on=*/"0")},
        {"shownode", MinWords(2), SetsAISwitch(&AISwitchComponent::ShowNode, /*on=*/"1")},
        {"shoot", MinWords(2), SetsAISwitch(&AISwitchComponent::CanShoot, /*on=*/"1")},
        {"autobattle", MinWords(2), [](const Line& line) { SetAutoBattle(IsOn(line)); }},
        {"inputparkour", MinWords(2), &SetParkourInput},
        {"drawc", MinWords(1), [](const Line&) { ShapeDrawer::DebugOnce() = true; }},
        {"texturelevel", MinWords(2), &SetTextureLevel},
        {"camera", MinWords(2), [](const Line& line) { SharedWithScripts().openOcclusionCulling = IsOn(line); }},
        {"allmap", MinWords(2), &SetAllMap},
        {"timescale", Words(2), [](const Line& line) { Time::SetTimeScale(line.Decimal(2)); }},
        {"setreleasetime", Words(2), [](const Line& line) { Bundles::releaseTime() = line.Decimal(2); }},
        {"setpanrange", Words(2), &SetPanRange},
        {"camsmooth", Words(5), &SetCameraSmoothing},
        {"inputm", MinWords(2), &SetDragFactors},
        {"meshanim", Words(2), &SetMonsterAnimator},
        {"enable_log", MinWords(1),
         [](const Line& line) { Debug::SetFilter(line.Has(2) ? LogLevel::Error : LogLevel::Log); }},
        {"setscreen", Words(2), &SetScreen},
        {"clearskin", MinWords(1), &ClearSkinMarkers},
        {"changenoviceday", Words(2), &SetNoviceDay},
        {"maprefresh", MinWords(1), &ResetChosenMaps},

        {"snapshotmemory", MinWords(1), &TakeSnapshot},
        {"dumpprofile", MinWords(1),
         [](const Line&) {
             ProfilerFactory::DumpProfilerInfo(/*timeThresholdToLog=*/0, /*resetProfilers=*/true,
                                               /*bWriteToFile=*/true);
         }},
        {"logtextpool", MinWords(1), &LogTextPool},
        {"logcsp", MinWords(1), [](const Line&) { GameDebug::DumpLogBuffer(); }},
        {"logassetspool", MinWords(1), [](const Line&) { Assets::PrintLoadedRes(); }},
        {"logbundlespool", MinWords(1), [](const Line&) { Bundles::PrintLoadedRes(); }},
        {"setbundles", MinWords(1), [](const Line&) { Bundles::WriteBundleUseCount(); }},
        {"logprotopool", MinWords(1), [](const Line&) { ProtoFactory::LogPoolInfo(); }},
        {"logbytebufferpool", MinWords(1), [](const Line&) { ByteBufferPool::LogPool(); }},
        {"testexception", MinWords(1), [](const Line&) { throw Error("test exception please ignore"); }},

        {"url", {2, 3}, &SwitchServer},
        {"endguide", MinWords(1), &EndGuide},
        // A command also matches longer words that begin with its name. The space prevents this.
        {"login ", Words(2), &BindAccount},
        {"setweather", Words(2), &SetWeather},
        {"ping", Words(2), &ShowPing},
        {"recoil", MinWords(5), &EditRecoil},
    };
    return kCommands;
}

}  // namespace Quillory::Gm
