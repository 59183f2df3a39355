#include "battle/actors/animation/MeshAnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/ragdoll/RagdollComponent.h"
#include "battle/actors/skins/ChangeSkinComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/ragdoll/PuppetBehaviour.h"
#include "engine/ragdoll/Ragdoll.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Creates the bodies of actors as soon as their skins are known.
class ChangeSkinSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ChangeSkinSystem() : CommonSystem(Matcher::AllOf<ChangeSkinComponent>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            ChangeSkinComponent& skin = *entity.changeSkinComponent();
            if (!skin.IsNewSkin()) continue;
            skin.SetIsNewSkin(false);
            HandleSkinData(entity);
        }
    }

private:
    /// Creates the actor's body: the character model inside the outer model (`ModelNode`). Called in the first step
    /// after the actor's skins were set.
    static void HandleSkinData(GameEntity& entity) {
        auto* visual = entity.renderTransformComponent();
        const auto* actor = entity.actorDataComponent();
        if (!visual || !visual->ModelNode || !actor || !actor->profileData) return;
        const PbProtocol::ActorInfosData& row = *actor->profileData;

        if (visual->actorModel) {
            // An actor must not get a second body. Keep the existing one, and only prepare its ragdoll again.
            Debug::LogError("[{0}]ActorModel Duplicated!!! , Entity = {1}", row.tblId, entity.Index());
        } else {
            visual->SetActorModel(row.tblId);
            if (!visual->actorModel) return;
            BindBody(entity, *visual, *actor);
        }
        PrepareRagdoll(entity, *visual->actorModel, row.death_ragdoll_path);
    }

    /// Connects the new body to the actor's sounds and animation. Monsters of the crowd have a
    /// `MeshAnimatorComponent` instead of an `AnimatorComponent`.
    static void BindBody(const GameEntity& entity, RenderTransformComponent& visual, const ActorDataComponent& actor) {
        visual.BindActorSounds();
        if (entity.HasComponent<AnimatorComponent>()) {
            const bool isEliteOrBoss =
                actor.actorType == PbProtocol::EActorType_Elite || actor.actorType == PbProtocol::EActorType_Boss;
            visual.BindActorAnimator(/*withMonsterView=*/isEliteOrBoss);
            // In a battle, characters are also lit by a second directional light.
            Enable2ndDirlight(visual.actorModel.Get(), /*bEnable=*/true);
            visual.SetOutlinePVE(entity.Index(), actor.IsEnemy, /*isMassAnimator=*/false);
        } else if (auto* frames = entity.meshAnimatorComponent()) {
            frames->SetAnimator(&visual.actorModel->GetTransform());
            visual.EnableFresnelEffect(/*enable=*/false, Color::Black());
            visual.SetOutlinePVE(entity.Index(), actor.IsEnemy, /*isMassAnimator=*/true);
        }
    }

    static void PrepareRagdoll(GameEntity& entity, const SceneObject& body, const std::string& deathRagdollPath) {
        auto* behaviour = body.GetComponentInChildren<PuppetBehaviour>();
        if (Ragdoll* puppet = behaviour ? behaviour->Controller() : nullptr) puppet->DisableImmediately();
        auto* ragdoll = entity.ragdollComponent();
        if (!ragdoll) return;
        if (deathRagdollPath.empty()) entity.RemoveComponent<RagdollComponent>();
        else ragdoll->InitDeathRagdoll(deathRagdollPath);
    }
};

REGISTER_SYSTEM(ChangeSkinSystem)

}  // namespace Quillory
