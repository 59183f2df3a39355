#include "battle/ai/AgentComponent.h"

#include "actions/tree/CreationUtility.h"
#include "actions/tree/TreeOwner.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/GameLayers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentLinkMover.h"
#include "battle/ai/BlackboardNames.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/GameEntityMap.h"
#include "battle/movement/TransformComponent.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/math/Random.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Rigidbody.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

constexpr std::array kLanes = {"DynamicArea1", "DynamicArea2", "DynamicArea3", "DynamicArea4"};
constexpr int32_t kLaneCount = kLanes.size();

struct LastLanes {
    /// The lane that was last picked for a bot of each camp.
    std::map<int32_t, int32_t> lastAgentIdxByCamp;
};

bool ModeHasLanes() {
    const SceneInfoComponent* scene = GetSceneInfo();
    const int32_t mode = scene ? scene->gameModeId : 0;
    return mode != EGameModeType_BattleRoyale && mode != EGameModeType_BattleRoyaleMulti &&
           mode != EGameModeType_CowBoy && mode != EGameModeType_CowBoyMulti;
}

SceneObject* ModelOf(const GameEntity* entity) {
    const auto* transform = entity ? entity->transformComponent() : nullptr;
    return transform && transform->GetRoot() ? &transform->GetRoot()->Object() : nullptr;
}

/// Stops a behaviour tree, and returns it to its pool.
void ReturnToPool(const PoolItem& tree) {
    CreationUtility::DeallocatedAllBT(/*name=*/{}, tree);
}

/// Creates a copy of the player for the agent to move. The copy doesn't collide or fall.
SceneObject& CreateAgentCopy(const SceneObject& model) {
    SceneObject& copy = Instantiate(model);
    copy.SetName("LocalPlayerAgentRoot");
    if (auto* map = copy.GetComponent<GameEntityMap>()) SceneObject::DestroyImmediate(*map);
    if (auto* body = copy.GetComponent<Rigidbody>()) body->SetKinematic(true);
    copy.SetLayerOfTree(BattleLayers().PoolItemLayer_);
    return copy;
}

}  // namespace

void AgentComponent::MakeAgent(SceneObject& model) {
    if (!Navigation::Mesh()) Debug::LogWarning(Format("Bot {0} finds no navigation mesh", GetEntity()->Index()));

    // In auto battle, a simulated joystick moves the local player. The agent must not move them as well, so it gets an
    // invisible copy.
    const bool isAutoBattle = GetEntity()->HasComponent<AIInputComponent>();
    if (isAutoBattle) mPlayerCopy = &CreateAgentCopy(model);
    SceneObject& object = mPlayerCopy ? *mPlayerCopy.Get() : model;

    agentRoot = &object.GetTransform();
    agent = &object.AddComponent<NavMeshAgent>();
    _linkMover = &object.AddComponent<AgentLinkMover>();
    _linkMover->agentComponent = this;
    isOnNavMesh = false;
}

void AgentComponent::ChangeToNavMesh(const Vector3& pos) {
    isDisableAILogic = false;
    if (SceneObject* model = ModelOf(GetEntity()); model && !agent) MakeAgent(*model);
    if (!agent) return;
    agent->SetEnabled(true);
    if (isOnNavMesh) return;
    isOnNavMesh = true;

    // If there is no navigation mesh nearby, place the agent exactly at `pos`.
    constexpr float kSearchRange = 5;
    Vector3 position;
    AIUtilities::SamplePostionInNavMesh(pos, kSearchRange, position);
    agent->Warp(position);
    agent->isStopped = false;
}

int32_t AgentComponent::PickRandomLane() const {
    const auto* actor = GetEntity()->actorDataComponent();
    int32_t& lane = Runtime::State<LastLanes>().lastAgentIdxByCamp[actor ? actor->Camp : 0];
    // Never pick the same lane for two bots in a row.
    lane = (lane + Random::Range(1, kLaneCount)) % kLaneCount;
    return lane;
}

void AgentComponent::SetNavAreaCost(int32_t nValue) {
    if (!ModeHasLanes()) return;
    const int32_t chosenLane = nValue == kRandomLane ? PickRandomLane() : nValue % kLaneCount;
    if (!agent || chosenLane < 0) return;
    constexpr float kChosenCost = 1, kAvoidedCost = 999;
    for (int32_t lane = 0; lane < kLaneCount; ++lane)
        agent->SetAreaCost(Navigation::AreaFromName(kLanes[lane]), lane == chosenLane ? kChosenCost : kAvoidedCost);
}

void AgentComponent::InitNewBT(const PoolItem& tree, AIEntity& aiEntity) {
    using namespace StringConstant;
    SceneObject* model = ModelOf(GetEntity());
    if (treeOwner || !model) return ReturnToPool(tree);
    treeOwner = &model->AddComponent<TreeOwner>();
    blackBoard = &model->AddComponent<Blackboard>();
    blackBoard->Add(BBNAME_PLAYER, GetEntity());
    blackBoard->Add(BBNAME_AIENTITY, &aiEntity);
    for (const auto name :
         {BBNAME_TARGET, BBNAME_FRONTTARGET, BBNAME_FOOTBALL, BBNAME_TEMP_ENEMYTARGET, BBNAME_TARGET_WEAPON})
        blackBoard->Add(name, nullptr);
    treeOwner->SetBlackboard(blackBoard.Get());
    ChangeNewBT(tree);
}

void AgentComponent::ReturnTreeToPool() {
    if (!treeOwner) return;
    const PoolItem tree = treeOwner->PooledTree();
    treeOwner->SetTree({});
    ReturnToPool(tree);
}

void AgentComponent::ChangeNewBT(const PoolItem& tree) {
    ReturnTreeToPool();
    if (!treeOwner) return ReturnToPool(tree);
    treeOwner->SetTree(tree);
    treeOwner->StartTree();
}

// Called when this client stops controlling the actor, or when the actor is destroyed. Removes everything that the
// component has added to the actor's model.
void AgentComponent::InternalDestroy() {
    ReturnTreeToPool();

    // Destroy the second entity, which stores the bot's AI data.
    FightGame* battle = aiIndex != 0 ? GetFightGame() : nullptr;
    if (AIEntity* aiEntity = battle ? battle->aIModule().FindEntity(aiIndex) : nullptr) aiEntity->Destroy();

    // Destroy the components immediately: the model may get another agent in the same frame.
    const std::initializer_list<Component*> parts = {treeOwner.Get(), blackBoard.Get(), _linkMover.Get(), agent.Get()};
    for (Component* part : parts) {
        if (part) SceneObject::DestroyImmediate(*part);
    }
    // In auto battle, the agent has moved an invisible copy of the player.
    if (mPlayerCopy) mPlayerCopy->DestroyImmediate();
}

REGISTER_ENTITY_COMPONENT(AgentComponent)

}  // namespace Quillory
