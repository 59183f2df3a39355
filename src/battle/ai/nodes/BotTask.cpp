#include "battle/ai/nodes/BotTask.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AILogicComponent.h"
#include "battle/ai/AIWayPointComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/Regions.h"
#include "core/profiling/ProfilerFactory.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

ProfilerScope StartProfiler(const char* name) {
    return name ? ProfilerFactory::GetAndStartProfiler(name) : nullptr;
}

}  // namespace

void BotAccess::FindBot(const BlackboardVariables& blackboard) {
    player = blackboard.Get<GameEntity>(StringConstant::BBNAME_PLAYER);
    entity = blackboard.Get<AIEntity>(StringConstant::BBNAME_AIENTITY);
    if (!player || !entity) Debug::LogError("***********Can't Find Player or AIEntity from BB");
}

bool BotAccess::HasBot() const {
    return player && entity && entity->aiContextComponent() && player->transformComponent() &&
           player->actorDataComponent();
}

Vector3 BotAccess::Position() const {
    return PositionOf(Bot());
}

Vector3 BotAccess::Forward() const {
    return player->transformComponent()->GetForward();
}

float BotAccess::DistanceTo(const GameEntity& other) const {
    return Distance(Position(), PositionOf(other));
}

bool BotAccess::IsInSector(const GameEntity& other, float angle, float range) const {
    return other.transformComponent() && IsInFanShapeOnXZ(Position(), PositionOf(other), Forward(), angle, range);
}

bool BotAccess::IsOther(const GameEntity& other) const {
    return other.Index() != 0 && other.Index() != entity->Index();
}

bool BotAccess::IsLivingEnemy(const GameEntity& other) const {
    return IsOther(other) && other.actorDataComponent() && other.stateComponent() && !HasState(other, State::Dead) &&
           IsEnemyCache(Bot(), other);
}

NavMeshAgent* BotAccess::Agent() const {
    return player && player->agentComponent() ? player->agentComponent()->agent.Get() : nullptr;
}

const PbProtocol::AIInfosData* BotAccess::Row() const {
    return player && player->agentComponent() ? player->agentComponent()->aIInfosData : nullptr;
}

AIJobHelperCheckEnemy* BotAccess::CreateJobHelper() const {
    return entity && entity->aiLogicComponent() ? &entity->aiLogicComponent()->CreateAIJobHelper() : nullptr;
}

float BotAccess::ShootDistance() const {
    return Row() ? Row()->fireInTheHole : 0;
}

bool BotAccess::IsOnFoot() const {
    return Agent() && !Agent()->IsOnOffMeshLink();
}

WorldModule& BotAccess::World() {
    return need(GetFightGame(), "battle").world();
}

AIWayPointComponent& BotAccess::WayPoints() {
    AIModule& aiModule = need(GetFightGame(), "battle").aIModule();
    return need(aiModule.GetSingleEntity().aiWayPointComponent(), "way points");
}

void DefaultActionV2::OnInit() {
    FindBot(GetBlackboard());
    Init();
}

void DefaultActionV2::OnExecute() {
    const auto profiler = StartProfiler(mProfiler);
    if (HasBot()) Execute();
    else Fail();
}

void DefaultActionV2::OnUpdate() {
    const auto profiler = StartProfiler(mUpdateProfiler);
    if (HasBot()) Update();
    else Fail();
}

void DefaultConditionV2::OnInit() {
    FindBot(GetBlackboard());
    Init();
}

bool DefaultConditionV2::OnCheck() {
    const auto profiler = StartProfiler(mProfiler);
    return HasBot() && Check();
}

std::string NameOf(const GameEntity* actor) {
    return actor && actor->actorDataComponent() ? actor->actorDataComponent()->actorName : std::string();
}

std::string RemarkOf(const GameEntity& actor) {
    const auto* data = actor.actorDataComponent();
    return data && data->profileData ? std::string(data->profileData->remark) : std::string();
}

std::string TextOf(const Vector3& point) {
    return Format("({0:F2}, {1:F2}, {2:F2})", point.x, point.y, point.z);
}

}  // namespace Quillory
