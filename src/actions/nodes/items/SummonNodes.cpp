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
#include "battle/ai/BlackboardNames.h"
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
    /// Action that the pet starts with. 0 for none; the pet then can't run actions at all.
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
        if (disabled || !entity) return;
        const bool petExists = summonActorEntity && summonActorEntity->transformComponent();
        if (petExists) return;
        DestroyPet();
        if (entity) CreatePet(*entity);
    }

    void OnStop() override { DestroyPet(); }

    void DestroyPet() {
        if (const EntityRef pet = std::exchange(summonActorEntity, {})) pet->Destroy();
    }

    /// Creates the pet, which only exists on this client.
    void CreatePet(const GameEntity& owner) {
        GameEntity& pet = GetFightGame()->world().CreateEntity(PVE2GamePlayConstant::GetLocalEntityIndex());
        summonActorEntity = &pet;
        for (const int part : {IndexOf<StateComponent>, IndexOf<TransformComponent>, IndexOf<RenderTransformComponent>,
                               IndexOf<AnimatorComponent>, IndexOf<VelocityComponent>}) {
            pet.AddComponent(part);
        }
        // This component sets the pet's rotation in each frame. Without it, other nodes can rotate the pet freely.
        if (!attribute().enableXZRotation) pet.AddComponent(IndexOf<ForwardComponent>);
        pet.GetComponent<IdComponent>()->ownIndex = ActorIndex(owner);

        const int32_t id = attribute().actorTblId;
        if (const auto* row = id != 0 ? Tables().GetActorInfosDataByID(id) : nullptr) SetUpBody(pet, owner, *row);
        if (attribute().useActionId != 0) {
            auto& actions = *pet.AddComponent<ActionV2Component>();
            pet.AddComponent(IndexOf<InterruptComponent>);
            // A negative ID stands for a command to stop an action, which has no effect on a new pet.
            if (attribute().useActionId < 0) actions.Remove(attribute().useActionId);
            else actions.Add(attribute().useActionId);
        }
    }

    /// Loads the pet's models and places them next to the owner. If the pet is a bot, also starts its AI.
    void SetUpBody(GameEntity& pet, const GameEntity& owner, const ActorInfosData& row) const {
        const bool isBot = attribute().enableBTree;
        TransformComponent& transform = *pet.transformComponent();
        RenderTransformComponent& visual = *pet.renderTransformComponent();
        if (isBot) {
            LoadBot(pet, owner, row);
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

        // Nodes that control the pet, such as those in PetNodes.cpp, read these variables.
        GetBlackboard().Add(StringConstant::BBNAME_PVE2_SUMMON_ACTOR_TRANSFORM, &pet);
        GetBlackboard().Add(StringConstant::BBNAME_PVE2_FOLLOW_TARGET_POS, PositionOf(owner));
        if (isBot) CreateAIEntity(pet, row);
    }

    /// Adds the components that a bot needs, and sets its data, which also loads its models.
    void LoadBot(GameEntity& pet, const GameEntity& owner, const ActorInfosData& row) const {
        auto& data = *pet.AddComponent<ActorDataComponent>();
        auto& body = *pet.AddComponent<RigibodyComponent>();
        pet.AddComponent<AgentComponent>();
        const auto* ownerData = owner.actorDataComponent();
        data.SetCamp(ownerData ? ownerData->Camp : GetSceneInfo()->selfCamp);
        const int32_t id = attribute().actorTblId;
        data.SetData(row.actor_type, /*itemId=*/id, /*tblId=*/id, row.name, /*icon=*/0, row.agentId,
                     /*destroyServerTime=*/0);
        body.SetKinematic(true);
        body.SetGravity(false);
    }

    /// Gives the pet its own AI, whose behaviour tree starts in the next step.
    static void CreateAIEntity(const GameEntity& pet, const ActorInfosData& row) {
        AgentComponent& bot = *pet.agentComponent();
        bot.aiIndex = pet.Index();
        bot.aIInfosData = Tables().GetAIInfosDataByID(row.agentId);
        GetFightGame()->aIModule().CreateEntity(pet.Index());
    }

    bool disabled = false;
    EntityRef summonActorEntity;
};

}  // namespace

REGISTER_NODE(SummonNode)
REGISTER_NODE(CancelSummonNode)
REGISTER_NODE(Pve2LocalActorSummonNode)

}  // namespace Quillory
