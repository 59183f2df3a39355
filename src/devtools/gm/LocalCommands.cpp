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

void SetMonsterAnimator(const Line& line) {
    const auto kind = ParseInteger<int32_t>(line.Text(2));
    if (!kind) return;
    PVE2GamePlayConstant::Get().ShaderAnimatorFlagControl = true;
    PVE2GamePlayConstant::Get().MonsterUseShaderAnimator = *kind != 1;
}

void SetScreen(const Line& line) {
    const int32_t requestedHeight = line.Integer(2);
    if (requestedHeight <= 0) throw InvalidNumber{line.Text(2)};
    const Resolution display = Screen::DisplaySize();
    Time::SetFixedDeltaTime(0.05f);
    Time::SetMaximumDeltaTime(2 * Time::FixedDeltaTime());
    const int height = std::min(display.height, requestedHeight);
    const int width = ToInt(static_cast<float>(display.width) / display.height * height);
    Screen::SetResolution(width, height);
    BattleValues().ScreenCenter = Vector2(Screen::Width(), Screen::Height()) / 2;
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

void SwitchServer(const Line& line) {
    ServerItemData server;
    if (line.Has(3)) {
        line.Read(2, server.ServerUrl, server.ChatUrl);
    } else if (const ServerItemData* first = FirstServerOfType(line.Text(2))) {
        server = {.ServerUrl = first->ServerUrl, .ChatUrl = first->ChatUrl};
    } else {
        return Debug::LogWarning("GM url: no servers of that type");
    }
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

void EditRecoil(const Line& line) {
    const GameEntity* player = LocalPlayer();
    ScreenAimingComponent* aiming = player ? player->screenAimingComponent() : nullptr;
    if (!aiming) return;
    if (line.Text(2).starts_with("all")) aiming->ChangeRecoiDataAllPoint(line.Text(4), line.Text(3), line.Decimal(5));
    if (!line.Text(2).starts_with("points")) return;
    const auto points = SplitFields(line.Text(3), '|');
    const auto operators = SplitFields(line.Text(4), '|');
    const auto values = SplitFields(line.Text(5), '|');
    for (size_t i = 0; i < points.size(); ++i) {
        aiming->ChangeRecoiDataPoint(operators[std::min(i, operators.size() - 1)],
                                     values[std::min(i, values.size() - 1)], Line::Parse<int32_t>(points[i]));
    }
    aiming->EditorDrawCurve();
}

}  // namespace

std::span<const GmCommand> LocalCommands() {
    static const GmCommand kCommands[] = {
        {"ai", AtLeast(2), SetsAISwitch(&AISwitchComponent::Switch, "1")},
        {"move", AtLeast(2), SetsAISwitch(&AISwitchComponent::StopMove, "0")},
        {"shownode", AtLeast(2), SetsAISwitch(&AISwitchComponent::ShowNode, "1")},
        {"shoot", AtLeast(2), SetsAISwitch(&AISwitchComponent::CanShoot, "1")},
        {"autobattle", AtLeast(2), [](const Line& line) { SetAutoBattle(IsOn(line)); }},
        {"inputparkour", AtLeast(2), &SetParkourInput},
        {"drawc", AtLeast(1), [](const Line&) { ShapeDrawer::DebugOnce() = true; }},
        {"texturelevel", AtLeast(2), [](const Line& line) { Bundles::IsTextureHigh(line.Text(2) != "1"); }},
        {"camera", AtLeast(2), [](const Line& line) { SharedWithScripts().openOcclusionCulling = IsOn(line); }},
        {"allmap", AtLeast(2), &SetAllMap},
        {"timescale", Exactly(2), [](const Line& line) { Time::SetTimeScale(line.Decimal(2)); }},
        {"setreleasetime", Exactly(2), [](const Line& line) { Bundles::releaseTime() = line.Decimal(2); }},
        {"setpanrange", Exactly(2), &SetPanRange},
        {"camsmooth", Exactly(5), &SetCameraSmoothing},
        {"inputm", AtLeast(2), &SetDragFactors},
        {"meshanim", Exactly(2), &SetMonsterAnimator},
        {"enable_log", AtLeast(1),
         [](const Line& line) { Debug::SetFilter(line.Has(2) ? LogLevel::Error : LogLevel::Log); }},
        {"setscreen", Exactly(2), &SetScreen},
        {"clearskin", AtLeast(1), &ClearSkinMarkers},
        {"changenoviceday", Exactly(2), &SetNoviceDay},
        {"maprefresh", AtLeast(1), &ResetChosenMaps},

        {"snapshotmemory", AtLeast(1), &TakeSnapshot},
        {"dumpprofile", AtLeast(1), [](const Line&) { ProfilerFactory::DumpProfilerInfo(0, true, true); }},
        {"logtextpool", AtLeast(1), &LogTextPool},
        {"logcsp", AtLeast(1), [](const Line&) { GameDebug::DumpLogBuffer(); }},
        {"logassetspool", AtLeast(1), [](const Line&) { Assets::PrintLoadedRes(); }},
        {"logbundlespool", AtLeast(1), [](const Line&) { Bundles::PrintLoadedRes(); }},
        {"setbundles", AtLeast(1), [](const Line&) { Bundles::WriteBundleUseCount(); }},
        {"logprotopool", AtLeast(1), [](const Line&) { ProtoFactory::LogPoolInfo(); }},
        {"logbytebufferpool", AtLeast(1), [](const Line&) { ByteBufferPool::LogPool(); }},
        {"testexception", AtLeast(1), [](const Line&) { throw Error("test exception please ignore"); }},

        {"url", {2, 3}, &SwitchServer},
        {"endguide", AtLeast(1), &EndGuide},
        {"login ", Exactly(2), &BindAccount},
        {"setweather", Exactly(2), &SetWeather},
        {"ping", Exactly(2), &ShowPing},
        {"recoil", AtLeast(5), &EditRecoil},
    };
    return kCommands;
}

}  // namespace Quillory::Gm
