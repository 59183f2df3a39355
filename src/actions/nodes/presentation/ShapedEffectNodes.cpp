#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "battle/BattleHelpers.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "engine/render/Quality.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct CreateLineEffectNodeAttribute : ActionNodeAttribute {
    std::string SpecilPath;
    /// Direction of the row of effects, in degrees: y rotates the row around the actor, then x tilts it.
    Vector2 offsetAngle;
    int32_t effectCnt = 0;
    float intervalLength = 0;
    /// Offset of the first effect, in the actor's local space.
    Vector3 posoffset;
    Vector3 scale = Vector3::One();
    FIELDS(CreateLineEffectNodeAttribute, SpecilPath, offsetAngle, effectCnt, intervalLength, posoffset, scale)
};

/// Shows several copies of an effect in a row in front of the actor.
class CreateLineEffectNode final : public ActionNode<EActionNodeType_EffectsNode, CreateLineEffectNodeAttribute>,
                                   public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Objects(attribute().SpecilPath); }

    /// Shows copies of the effect in a row that leads away from the actor.
    void OnStart(GameEntity& actor) override {
        const auto* transform = actor.transformComponent();
        if (!transform) return Fail();
        const auto& record = attribute();

        // Rotate the row around the actor, then tilt it.
        const Vector3 rotated =
            Quaternion::AngleAxis(record.offsetAngle.y, transform->GetUp()) * transform->GetForward();
        const Vector3 tiltAxis = Cross(rotated, transform->GetUp()).Normalized();
        const Vector3 direction = (Quaternion::AngleAxis(record.offsetAngle.x, tiltAxis) * rotated).Normalized();

        const Vector3 start = transform->GetPosition() + GetRealOffset(transform->GetRoot(), record.posoffset);
        for (int32_t i = 0; i < record.effectCnt; ++i) {
            const float distance = record.intervalLength * static_cast<float>(i);
            Spawn(actor, start + direction * distance, direction);
        }
    }

    void OnStop() override {
        for (EffectHandle& effect : mEffects) ReleaseEffect(effect);
        mEffects.clear();
    }

    void Spawn(const GameEntity& actor, const Vector3& position, const Vector3& direction) {
        const Vector3& scale = attribute().scale;
        const EffectHandle effect =
            SpawnEffect(attribute().SpecilPath, actor, position,
                        {.nInkChannel = GetInkChannel(&actor), .changeEffectColor = true, .fSplatScale = scale.x});
        if (!effect) return;
        ScaleEffect(effect.Get()->GetTransform(), scale);
        effect.Get()->GetTransform().SetForward(direction);
        if (EffectCtrl* ctrl = effect.Ctrl()) ctrl->lifetime = static_cast<float>(durationTime) / 1000;
        mEffects.push_back(effect);
    }

    std::vector<EffectHandle> mEffects;
};

struct DrawLineAlterRegionNodeAttribute : ActionNodeAttribute {
    std::string decalPath;
    /// Angle in degrees between the actor's forward direction and the direction to the decal.
    float offsetAngle = 0;
    /// Distance from the actor to the near end of the decal.
    float offsetFwdDis = 0;
    /// Scale of the decal. The z component is its length.
    Vector3 scale = Vector3::One();
    FIELDS(DrawLineAlterRegionNodeAttribute, decalPath, offsetAngle, offsetFwdDis, scale)
};

/// Shows a decal on the ground in front of the actor. Turns the depth texture off when the node ends, even if something
/// else still needs it.
class DrawLineAlterRegionNode final : public ActionNode<EActionNodeType_EffectsNode, DrawLineAlterRegionNodeAttribute>,
                                      public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Objects(attribute().decalPath); }

    /// Shows the decal on the ground in front of the actor.
    void OnStart(GameEntity& actor) override {
        const auto* transform = actor.transformComponent();
        if (!transform) return Fail();
        const auto& record = attribute();
        decal = SpawnEffect(record.decalPath, actor, transform->GetPosition());
        if (!decal) return;

        const Vector3 direction =
            Quaternion::AngleAxis(record.offsetAngle, transform->GetUp()) * transform->GetForward();
        Transform& shape = decal.Get()->GetTransform();
        shape.SetForward(direction);
        shape.SetLocalScale(record.scale);
        // The decal's position is its centre. Move it forward, so that its near end is at the configured distance.
        const float length = record.scale.z;
        if (length != 0) shape.Translate(direction.Normalized() * (0.5f * length + record.offsetFwdDis), Space::World);

        // The decal's shader reads the depth of the scene. `OnStop` turns the texture off again.
        Quality::Current().depthTexture = true;
    }

    void OnStop() override {
        ReleaseEffect(decal);
        Quality::Current().depthTexture = false;
    }

    EffectHandle decal;
};

struct PlayEffectNodeAttribute : ActionNodeAttribute {
    /// Path of the particle system in the hierarchy of the actor's visible model.
    std::string effectNodePath;
    /// Not used.
    bool isFollow = false;
    /// Offset from the actor in world space.
    Vector3 posoffset;
    /// Whether to play the particle system instead of stopping it.
    bool bPlay = true;
    FIELDS(PlayEffectNodeAttribute, effectNodePath, isFollow, posoffset, bPlay)
};

/// Plays a particle system that is part of the actor's model.
class PlayEffectNode final : public ActionNode<EActionNodeType_PlayEffectNode, PlayEffectNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const auto* visual = actor.renderTransformComponent();
        if (!visual || !visual->GetRoot() || attribute().effectNodePath.empty()) return;
        particleSystem = visual->GetRoot()->Find(attribute().effectNodePath);
        Switch(attribute().bPlay);
    }

    void OnTick(GameEntity& actor) override {
        if (particleSystem && actor.renderTransformComponent())
            particleSystem->SetPosition(PositionOf(actor) + attribute().posoffset);
    }

    void OnStop() override {
        Switch(false);
        particleSystem = nullptr;
    }

    void Switch(bool on) const {
        auto* system = particleSystem ? particleSystem->Object().GetComponent<ParticleSystem>() : nullptr;
        if (system && on) system->Play();
        else if (system) system->Stop();
    }

    Ref<Transform> particleSystem;
};

}  // namespace

REGISTER_NODE(CreateLineEffectNode)
REGISTER_NODE(DrawLineAlterRegionNode)
REGISTER_NODE(PlayEffectNode)

}  // namespace Quillory
