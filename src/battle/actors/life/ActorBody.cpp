#include "battle/actors/life/ActorBody.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/UtilState.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/skins/ChangeSkinComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/TagSceneItemTypeComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/managers/AppParams.h"
#include "engine/content/FieldList.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

/// Stores the physics settings from a pooled model's template, and restores them when the model is reused. Attached to
/// the same object as the rigidbody. The settings are fields, so that copies of the model have them too.
class TemplateBody final : public Component {
public:
    FIELDS(TemplateBody, mKinematic, mGravity, mCenter, mRadius, mHeight)

    void Restore() const {
        auto& body = *GetComponent<Rigidbody>();
        body.SetKinematic(mKinematic);
        body.SetUseGravity(mGravity);
        // Undo `MakeSpherical`, which has set the height to 0. With the original height, there is nothing to undo.
        auto* capsule = GetComponent<CapsuleCollider>();
        if (!capsule || capsule->Height() == mHeight) return;
        capsule->SetCenter(mCenter);
        capsule->SetRadius(mRadius);
        capsule->SetHeight(mHeight);
    }

    void Save() {
        mKinematic = GetComponent<Rigidbody>()->IsKinematic();
        mGravity = GetComponent<Rigidbody>()->UseGravity();
        const auto* capsule = GetComponent<CapsuleCollider>();
        if (!capsule) return;
        mCenter = capsule->Center();
        mRadius = capsule->Radius();
        mHeight = capsule->Height();
    }

private:
    bool mKinematic = false, mGravity = true;
    Vector3 mCenter;
    float mRadius = 0, mHeight = 0;
};

/// Turns the capsule into a sphere with the same lowest point.
void MakeSpherical(CapsuleCollider& capsule) {
    const float height = capsule.Height();
    if (height <= 2 * capsule.Radius()) return;
    const float radius = (height + 2 * capsule.Radius()) * 0.25f;
    capsule.SetCenter(Vector3::Up() * (capsule.Center().y + radius - height * 0.5f));
    capsule.SetRadius(radius);
    capsule.SetHeight(0);
}

/// Connects an actor to the rigidbody of its invisible model, `root`, and sets up the body's physics.
void SetRigibody(GameEntity& entity, const Transform& root, const PbProtocol::ActorInfosData& row) {
    auto* mover = entity.rigibodyComponent();
    auto* body = root.Object().GetComponent<Rigidbody>();
    if (!mover || !body) return;

    // Models are reused. If this one belonged to the local player before, the code below has changed its settings.
    // Restore them.
    if (const auto* original = body->GetComponent<TemplateBody>()) original->Restore();
    else root.Object().AddComponent<TemplateBody>().Save();

    mover->rigidbody = body;
    body->SetVelocity({});
    if (row.physic_mass > 0) body->SetMass(row.physic_mass);
    auto* capsule = body->GetComponent<CapsuleCollider>();
    mover->collider = capsule;

    // A new actor only becomes the local player in its first fixed step. Until then, only its ID shows that it will.
    const bool isLocalPlayer = entity.isLocalPlayer() || HasLocalPlayerId(entity);
    if (!isLocalPlayer) return;
    // The local player collides as a sphere at the bottom of the capsule.
    if (capsule) MakeSpherical(*capsule);

    // In the new sync mode, the game calculates the player's movement itself, so neither forces nor gravity may move
    // the body. In the old mode, the physics engine moves it.
    const bool isMovedByPhysics = !IsNewSyncMode();
    const auto* state = entity.stateComponent();
    // While the player lands in a battle royale, `BattleRoyaleLandNode` lowers the body at a constant speed.
    const bool isLanding = state && state->HaveState(State::BattleRoyaleLand);
    body->SetKinematic(!isMovedByPhysics);
    body->SetUseGravity(isMovedByPhysics && !isLanding);
}

/// Lets a summoned copy of a player look like this player, its owner: it has the same model and footprints.
void ShowAsOwner(const GameEntity& copy, RenderTransformComponent& visual) {
    const int32_t ownerIndex = copy.ownIndex();
    visual.SetTransformOfSummonedCopy(ownerIndex);
    const GameEntity* owner = FindEntity(ownerIndex);
    const auto* ownerData = owner ? owner->actorDataComponent() : nullptr;
    const int32_t footprints = ownerData ? ownerData->GetActorPersonalityIdByType(PbProtocol::EPT_FootSteep) : 0;
    copy.actorDataComponent()->SetActorPersonlityIdByType(PbProtocol::EPT_FootSteep, footprints);
}

/// Loads the visible model of an actor, and connects the actor's other components to it. Called when the actor is
/// created, and again when it changes into another character. `row` defines the new character.
void SetRenderTransform(GameEntity& entity, const PbProtocol::ActorInfosData& row, int32_t actorType) {
    auto* visual = entity.renderTransformComponent();
    if (!visual) return;

    const bool hadBody = static_cast<bool>(visual->actorModel);
    if (auto* weapon = entity.initialWeaponComponent(); weapon && hadBody) {
        // Release the weapon first. Otherwise, it would return to the pool with the old body, and the new body would
        // have no weapon.
        weapon->ClearModel();
        weapon->SetIsWeaponChange(true);
    }

    if (actorType == PbProtocol::EActorType_SummonRole) {
        // A summoned copy of a player has the same model as the player.
        Debug::LogWarning("SummonRole {0}", row.actor_model_path);
        ShowAsOwner(entity, *visual);
    } else {
        visual->SetTransform(row.renderModel_path);
    }

    // Some models contain no body: it is created from the actor's skins, which the server sends only once. Now that the
    // old body is gone, apply the skins again.
    const bool hasLostBody = hadBody && !visual->actorModel;
    if (auto* skin = entity.changeSkinComponent(); skin && hasLostBody) skin->SetIsNewSkin(true);

    // Only items that can be picked up have this component.
    if (auto* item = entity.tagSceneItemTypeComponent(); item && visual->GetRoot()) item->InitModel(*visual->GetRoot());
    if (auto* animator = entity.animatorComponent()) animator->SetActorAnimator(visual->ModelNode.Get());
}

}  // namespace

void CreateEntityModel(GameEntity& entity, const PbProtocol::ActorInfosData& row, int32_t actorType) {
    if (auto* transform = entity.transformComponent()) {
        transform->SetTransform(row.model_path);
        if (const Transform* root = transform->GetRoot()) SetRigibody(entity, *root, row);
    }
    if (!row.renderModel_path.empty() && AppParams::OpenRender && !IsOnlyScene())
        SetRenderTransform(entity, row, actorType);
}

REGISTER_COMPONENT(TemplateBody)

}  // namespace Quillory
