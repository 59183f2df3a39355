#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/items/SummonNodeAttribute.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "ecs/framework/IdComponent.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

class SummonNode final : public ServerNode<EActionNodeType_SummonNode, SummonNodeAttribute, kClientNode>,
                         public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Summon(attribute().actorID); }
};

struct CancelSummonNodeAttribute : ActionNodeAttribute {
    int32_t actorID = 0;
    FIELDS(CancelSummonNodeAttribute, actorID)
};

class CancelSummonNode final
    : public ServerNode<EActionNodeType_CancelSummonNode, CancelSummonNodeAttribute, kClientNode> {};

struct Pve2LocalActorSummonNodeAttribute : ActionNodeAttribute {
    /// Whether the pet can rotate about every axis. If so, it has no `ForwardComponent`.
    bool enableXZRotation = false;
    /// Offset from the summoner in world space.
    Vector3 posOffset;
    Vector3 scale = Vector3::One();
    /// ID of the pet's row in ActorInfos; 0 for a pet without a model.
    int32_t actorTblId = 0;
    /// Whether the pet is a bot with its own behaviour tree.
    bool enableBTree = false;
    /// Action that the pet starts with; 0 for none.
    int32_t useActionId = 0;
    FIELDS(Pve2LocalActorSummonNodeAttribute, enableXZRotation, posOffset, scale, actorTblId, enableBTree, useActionId)
};

/// Summons a pet that only exists on this client. Summons a new one if the pet is destroyed, and removes it when the
/// node ends. Only works in the monster mode.
class Pve2LocalActorSummonNode final
    : public ActionNode<EActionNodeType_Pve2LocalActorSummonNode, Pve2LocalActorSummonNodeAttribute>,
      public IPreloadable {
    std::string Info() const override { return "创建召唤物节点"; }

    void Preload(ActionPreload& load) const override { load.PveSummon(attribute().useActionId); }

    void OnStart(GameEntity& actor) override {
        const SceneInfoComponent* scene = GetSceneInfo();
        disabled = !scene || scene->gameModeId != EGameModeType_PVE || !actor.transformComponent();
    }

    void OnUpdate() override {
        if (disabled || !entity || (summonActorEntity && summonActorEntity->transformComponent())) return;
        DestroyPet();
        if (entity) CreatePet(*entity);
    }

    void OnStop() override { DestroyPet(); }

    void DestroyPet() {
        if (const EntityRef pet = std::exchange(summonActorEntity, {})) pet->Destroy();
    }

    void CreatePet(const GameEntity& owner) {
        GameEntity& pet = GetFightGame()->world().CreateEntity(PVE2GamePlayConstant::GetLocalEntityIndex());
        summonActorEntity = &pet;
        for (const int part : {IndexOf<StateComponent>, IndexOf<TransformComponent>, IndexOf<RenderTransformComponent>,
                               IndexOf<AnimatorComponent>, IndexOf<VelocityComponent>}) {
            pet.AddComponent(part);
        }
        if (!attribute().enableXZRotation) pet.AddComponent(IndexOf<ForwardComponent>);
        pet.GetComponent<IdComponent>()->ownIndex = ActorIndex(owner);
        const int32_t id = attribute().actorTblId;
        if (const auto* row = id != 0 ? Tables().GetActorInfosDataByID(id) : nullptr) SetUpBody(pet, owner, *row);
        if (attribute().useActionId != 0) StartAction(pet, attribute().useActionId);
    }

    void SetUpBody(GameEntity& pet, const GameEntity& owner, const ActorInfosData& row) const {
        TransformComponent& transform = *pet.transformComponent();
        RenderTransformComponent& visual = *pet.renderTransformComponent();
        if (attribute().enableBTree) {
            MakeBot(pet, owner, row);
        } else {
            transform.SetTransform(row.model_path);
            visual.SetTransform(row.renderModel_path);
        }
        for (Transform* root : {visual.GetRoot(), transform.GetRoot()}) {
            if (!root) continue;
            root->SetLocalScale(attribute().scale);
            root->SetPosition(PositionOf(owner) + attribute().posOffset);
        }
        pet.animatorComponent()->SetActorAnimator(visual.GetRoot());
        GetBlackboard().Add("PVE2SummonActorTransform", &pet);
        GetBlackboard().Add("SummonActorFollowPos", PositionOf(owner));
        if (attribute().enableBTree) CreateAIEntity(pet, row);
    }

    /// Turns the pet into a bot and sets its data, which also loads its models.
    void MakeBot(GameEntity& pet, const GameEntity& owner, const ActorInfosData& row) const {
        auto& data = *pet.AddComponent<ActorDataComponent>();
        auto& body = *pet.AddComponent<RigibodyComponent>();
        pet.AddComponent<AgentComponent>();
        const auto* ownerData = owner.actorDataComponent();
        data.SetCamp(ownerData ? ownerData->Camp : GetSceneInfo()->selfCamp);
        data.SetData(row.actor_type, attribute().actorTblId, attribute().actorTblId, row.name, 0, row.agentId, 0);
        body.SetKinematic(true);
        body.SetGravity(false);
    }

    static void CreateAIEntity(const GameEntity& pet, const ActorInfosData& row) {
        AgentComponent& bot = *pet.agentComponent();
        bot.aiIndex = pet.Index();
        bot.aIInfosData = Tables().GetAIInfosDataByID(row.agentId);
        GetFightGame()->aIModule().CreateEntity(pet.Index());
    }

    static void StartAction(GameEntity& pet, int32_t actionId) {
        auto& actions = *pet.AddComponent<ActionV2Component>();
        pet.AddComponent(IndexOf<InterruptComponent>);
        if (actionId < 1) actions.Remove(actionId);
        else actions.Add(actionId);
    }

    bool disabled = false;
    EntityRef summonActorEntity;
};

}  // namespace

REGISTER_NODE(SummonNode)
REGISTER_NODE(CancelSummonNode)
REGISTER_NODE(Pve2LocalActorSummonNode)

}  // namespace Quillory
