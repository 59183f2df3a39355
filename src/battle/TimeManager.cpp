#include "battle/TimeManager.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/SyncRounding.h"
#include "battle/match/rounds/SceneTimeComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/lua/binding/ScriptExport.h"
#include "engine/base/Clock.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

struct ServerClock {
    /// Difference between the server time and the device's steady clock, in milliseconds. Empty before the first login.
    std::optional<int64_t> start;
};

int64_t SteadyMilliseconds() {
    return std::llround(Clock::Current().Steady() * 1000);
}

void SendPause(bool pause) {
    Send(PbProtocol::C2BattlePVEGAMEPAUSEReq{.isPause = pause});
}

}  // namespace

void TimeManager::SetServerTime(int64_t serverTime) {
    // Clamp the time, so that an invalid value from the server can't cause an overflow.
    constexpr int64_t kMaxTime = int64_t(1) << 62;
    Runtime::State<ServerClock>().start = std::clamp(serverTime, -kMaxTime, kMaxTime) - SteadyMilliseconds();
}

int64_t TimeManager::GetServerTime() {
    const auto& start = Runtime::State<ServerClock>().start;
    return start ? *start + SteadyMilliseconds() : Clock::Current().Wall();
}

int32_t TimeManager::GetServerTimeSec() {
    return static_cast<int32_t>(GetServerTime() / 1000);
}

float TimeManager::LogicFrameDeltaTime() {
    return static_cast<float>(ConvertFloat2Int32(Time::FixedDeltaTime(), 100)) * 0.01f;
}

float TimeManager::RenderFrameDeltaTime() {
    return Time::DeltaTime();
}

float TimeManager::GetSimulationTime() {
    return RoundTimeStamp(static_cast<float>(Time::FixedNow()));
}

void TimeManager::PauseFightGame(bool pause) {
    const auto* before = GetSceneComponent<SceneTimeComponent>();
    const bool isPausedOnServer = before && before->lastSentPause == true;
    const bool hasChanged = PauseFightGameClient(pause);
    // If the last pause was only ended on this client, the server hasn't been asked to resume yet.
    const bool mustResumeServer = !pause && isPausedOnServer;
    if (!hasChanged && !mustResumeServer) return;
    if (auto* time = GetSceneComponent<SceneTimeComponent>()) time->lastSentPause = pause;
    SendPause(pause);
}

void TimeManager::ResendPause() {
    const auto* time = GetSceneComponent<SceneTimeComponent>();
    // Don't report a pause that the server never knew about. For example, while the player chooses a new skill, the
    // battle is only paused on this client.
    if (time && time->lastSentPause) SendPause(*time->lastSentPause && GetFightGame()->Pause());
}

bool TimeManager::PauseFightGameClient(bool pause) {
    auto* battle = Manager::Get<FightGame>();
    if (!battle || !battle->isRuning() || battle->Pause() == pause) return false;
    if (auto* time = battle->world().GetSingleEntity().sceneTimeComponent()) time->OnPause(GetServerTime(), pause);
    battle->SetPause(pause);
    RaiseEvent(Quillory_ECS_UI_FightGamePause, [&](EvtParam& param) { param.bParam = pause; });
    return true;
}

void TimeManager::KeepPaused(bool notifiesServer) {
    if (!IsGameProcessing()) return;
    if (notifiesServer) PauseFightGame(true);
    else PauseFightGameClient(true);
}

SCRIPT_TABLE(TimeManager) {
    exports.Function<&TimeManager::SetServerTime>();
    exports.Function<&TimeManager::GetServerTime>();
    exports.Function<&TimeManager::GetServerTimeSec>();
    exports.Function<&TimeManager::GetServerLogicFrameDeltaTime>();
    exports.Function<&TimeManager::LogicFrameDeltaTime>();
    exports.Function<&TimeManager::RenderFrameDeltaTime>();
    exports.Function<&TimeManager::GetSimulationTime>();
    exports.Function<&TimeManager::GetLogicFrameMode>();
    exports.Function<&TimeManager::ChangeLogicFrameTime>();
    exports.Function<&TimeManager::PauseFightGame>();
    exports.Function<&TimeManager::PauseFightGameClient>();
}

}  // namespace Quillory
