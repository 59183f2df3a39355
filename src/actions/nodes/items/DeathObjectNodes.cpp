#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "assets/pools/PoolHandle.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/RayQueries.h"
#include "engine/animation/Animation.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct CreateDeathObjectNodeAttribute : ActionNodeAttribute {
    std::string path;
    /// Offset from the dead actor, in the actor's local space.
    Vector3 offset;
    std::string effectPath;
    /// Path of the child with the `Animation`. Empty for the object itself, nullopt for no animation.
    std::optional<std::string> acPath = "";
    std::string showAnimName, ideAnimName, deathAnimName;
    /// Minimum time in seconds before the clip `ideAnimName` starts.
    float appearAnimTime = 0;
    /// Seconds between the start of the clip `deathAnimName` and the actor's revival.
    float deathAnimTime = 0;
    FIELDS(CreateDeathObjectNodeAttribute, path, offset, effectPath, acPath, showAnimName, ideAnimName, deathAnimName,
           appearAnimTime, deathAnimTime)
};

/// While the node runs, shows an object at the place where the actor died.
class CreateDeathObjectNode final
    : public ActionNode<EActionNodeType_CreateDeathObjectNode, CreateDeathObjectNodeAttribute> {
    /// Shows an object and an effect where the actor died.
    void OnStart(GameEntity& actor) override {
        const auto* transform = actor.transformComponent();
        if (!transform || attribute().path.empty()) return Succeed();
        deathObj = PooledObject(attribute().path);
        if (!deathObj) return Succeed();

        const Vector3 offset = GetRealOffset(transform->GetRoot(), attribute().offset);
        deathObj->GetTransform().SetPosition(PositionOnGround(actor) + offset);
        TurnAwayFromKiller(deathObj->GetTransform());
        effectObj = SpawnEffect(attribute().effectPath, actor, PositionOf(actor) + offset);

        animation = FindAnimation();
        isPlayDeathAnim = false;
        Play(attribute().showAnimName);
    }

    /// Plays the object's animations. `OnStart` has already started the first one, in which the object appears. It is
    /// followed by an idle animation. The last one, `deathAnimName`, starts shortly before the actor is revived.
    void OnTick(GameEntity& actor) override {
        if (!animation) return;
        // Play the idle animation whenever another one has finished.
        const bool isIdle = ElapsedTime() >= attribute().appearAnimTime && !animation->IsPlaying();
        if (isIdle) Play(attribute().ideAnimName);

        const auto* data = actor.actorDataComponent();
        if (!data || isPlayDeathAnim) return;
        const double secondsUntilRevival = data->actorReviveTime - Time::Now();
        if (secondsUntilRevival > attribute().deathAnimTime) return;
        isPlayDeathAnim = true;
        Play(attribute().deathAnimName);
    }

    void OnStop() override {
        deathObj = {};
        animation = nullptr;
        ReleaseEffect(effectObj);
    }

    /// Returns the actor's position or, if the actor died in the air, the point on the ground below it.
    static Vector3 PositionOnGround(const GameEntity& actor) {
        if (HasState(actor, State::OnGrounded)) return PositionOf(actor);
        const RaycastHit ground = GroundBelow(PositionOf(actor));
        return ground.collider ? ground.point : PositionOf(actor);
    }

    void TurnAwayFromKiller(Transform& object) const {
        const GameEntity* killer = actionContext->Source();
        const auto* killerTransform = killer ? killer->transformComponent() : nullptr;
        if (!killerTransform) return;
        const Vector3 away =
            ProjectOnPlane(object.Position() - killerTransform->GetPosition(), Vector3::Up()).Normalized();
        object.SetRotation(Quaternion::LookRotation(away, Vector3::Up()));
    }

    Animation* FindAnimation() const {
        const auto& path = attribute().acPath;
        if (!path) return nullptr;
        const Transform* holder = path->empty() ? &deathObj->GetTransform() : deathObj->GetTransform().Find(*path);
        return holder ? holder->Object().GetComponent<Animation>() : nullptr;
    }

    void Play(const std::string& clip) const {
        if (animation && !clip.empty()) animation->Play(clip);
    }

    PooledObject deathObj;
    EffectHandle effectObj;
    Ref<Animation> animation;
    /// Whether the animation `deathAnimName` has been started.
    bool isPlayDeathAnim = false;
};

/// None of these parameters are used.
struct CreateDeathShowWeaponNodeAttribute : ActionNodeAttribute {
    std::string path;
    float minForce = 0, maxForce = 0, minAngle = 0, maxAngle = 0, dirRange = 0, minRotateForce = 0, maxRotateForce = 0;
    FIELDS(CreateDeathShowWeaponNodeAttribute, path, minForce, maxForce, minAngle, maxAngle, dirRange, minRotateForce,
           maxRotateForce)
};

class CreateDeathShowWeaponNode final
    : public ActionNode<EActionNodeType_DeathShowWeaponNode, CreateDeathShowWeaponNodeAttribute> {
    void OnStart(GameEntity&) override { Succeed(); }
};

}  // namespace

REGISTER_NODE(CreateDeathObjectNode)
REGISTER_NODE(CreateDeathShowWeaponNode)

}  // namespace Quillory
