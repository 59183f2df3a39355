#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/weapons/Shooting.h"
#include "battle/ActorHelpers.h"
#include "battle/GameLayers.h"
#include "battle/SceneHelpers.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Creates a bullet that causes blast damage. Returns null if the pool has no more bullets.
GameEntity* LaunchBlastBullet(const BulletInfosData& row, GameEntity& actor, const Vector3& start,
                              const Vector3& facing) {
    GameEntity* launched = CreateButtle(row, &actor);
    if (!launched) return nullptr;
    TransformComponent& transform = *launched->transformComponent();
    transform.SetForward(facing);
    transform.SetPosition(start);
    BulletComponent& bullet = *launched->bulletComponent();
    bullet.bulletInfo = &row;
    bullet.distance = facing.Length();
    bullet.startPosition = bullet.modelPosition = start;
    bullet.modelRotation = transform.GetRotation();
    bullet.damageType = EDamageType_Blast;
    bullet.SetTransform(transform.GetRoot(), row.model_path);
    return launched;
}

struct CreateBowlingBulletNodeAttribute : ActionNodeAttribute {
    int32_t bulletId = 0;
    /// Pitch of the throw in degrees. Negative values point upwards.
    float throwAngle = 0;
    /// Whether the ball faces `actionPosition`. This doesn't affect the throw, which is always in the actor's forward
    /// direction.
    bool isAimTarget = false;
    /// Speed of the throw in metres per second.
    float force = 0;
    /// ID of the monster mode's skill that throws the ball; 0 if the ball isn't thrown by such a skill.
    int32_t skillId = 0;
    Vector3 throwOffset;

    FIELDS(CreateBowlingBulletNodeAttribute, bulletId, throwAngle, isAimTarget, force, skillId, throwOffset)
};

/// Throws a bullet that is moved by the physics engine.
class CreateBowlingBulletNode final
    : public ActionNode<EActionNodeType_CreateBowlingBulletNode, CreateBowlingBulletNodeAttribute> {
    static constexpr int kBallLayer = 10;

    void OnStart(GameEntity& actor) override {
        const auto* row = Shooting::BulletRow(attribute().bulletId);
        const Transform* root = RootOf(actor);
        if (row && root) _createBowlingBullet(*row, actor, *root);
        Succeed();
    }

    /// Throws a ball, which then rolls on its own.
    void _createBowlingBullet(const BulletInfosData& row, GameEntity& actor, const Transform& root) const {
        const auto& record = attribute();
        const Vector3 start = StartOf(actor, root.Position() + GetRealOffset(&root, record.throwOffset));
        const Vector3 facing =
            record.isAimTarget ? Scale(actionContext->actionPosition - start, {1, 0, 1}) : root.Forward();
        const GameEntity* ball = LaunchBlastBullet(row, actor, start, facing.Normalized());
        if (!ball) return;
        // The damage is attributed to `record.skillId`. If this is 0, it is attributed to the skill of the actor's
        // weapon or, if the action isn't a skill, to the weapon itself.
        ball->bulletComponent()->isSkill = !actionContext->isAction && record.skillId == 0;
        ball->bulletComponent()->nPVELocalBulletSkillId = record.skillId;
        Roll(RootOf(*ball)->Object(), row.bullet_radius,
             Quaternion::AngleAxis(record.throwAngle, root.Right()) * root.Forward() * record.force);
    }

    /// Returns the point where the ball starts: `hand` or, if a wall is in the way, a point in front of the wall. If
    /// nothing is between the actor's shoulder and the hand, the ball starts at the hand, even if the body is behind a
    /// corner or fence. The result must not depend on the player's view, because other clients don't know it.
    static Vector3 StartOf(const GameEntity& actor, const Vector3& hand) {
        const Vector3 position = PositionOf(actor), shoulder = position + Shooting::CameraOffsetOf(actor);
        const auto isFree = [](const Vector3& from, const Vector3& to) {
            return !Physics::Linecast(from, to, {BattleLayers()._groundMask});
        };
        const bool isPast = isFree({position.x, shoulder.y, position.z}, shoulder) && isFree(shoulder, hand);
        return isPast ? hand : Shooting::MuzzleInFrontOfWall(actor, hand);
    }

    static void Roll(SceneObject& model, float radius, const Vector3& velocity) {
        model.SetLayer(kBallLayer);
        if (!model.GetComponent<Collider>()) model.AddComponent<SphereCollider>().SetSphere({}, radius);
        Rigidbody* body = model.GetComponent<Rigidbody>();
        if (!body) body = &model.AddComponent<Rigidbody>();
        body->SetLockRotation(false);
        body->SetUseGravity(true);
        body->SetVelocity(velocity);
    }
};

struct BOSSCreateBarrageBulletNodeAttribute : ActionNodeAttribute {
    int32_t bulletId = 0, skillId = 0;
    /// Number of bullets to fire.
    int32_t fireCnt = 0;
    /// Time between bullets in seconds.
    float interval = 0;
    /// Position where the bullets start, in the actor's local space.
    Vector3 posOffset;
    /// Yaw and pitch of the bullets in degrees, relative to the actor's forward direction.
    Vector2 forwardOffset;
    Vector3 bulletScale = Vector3::One();

    FIELDS(BOSSCreateBarrageBulletNodeAttribute, bulletId, skillId, fireCnt, interval, posOffset, forwardOffset,
           bulletScale)
};

/// Fires several bullets, one after another. Shares the type of `CreateBowlingBulletNode`, because the server knows
/// this node by that type.
class BOSSCreateBarrageBulletNode final
    : public ActionNode<EActionNodeType_CreateBowlingBulletNode, BOSSCreateBarrageBulletNodeAttribute> {
    void OnStart(GameEntity&) override {
        bulletInfo = Shooting::BulletRow(attribute().bulletId);
        createCnt = 0;
        if (!bulletInfo) Succeed();
    }

    void OnTick(GameEntity& actor) override {
        if (createCnt == 0) {
            _createBarrageBullet(actor);
        } else if (createCnt < attribute().fireCnt && shootElapsedTime >= attribute().interval) {
            _createBarrageBullet(actor);
            shootElapsedTime = 0;
        } else {
            shootElapsedTime += ActionDeltaTime();
        }
        if (createCnt == attribute().fireCnt) Succeed();
    }

    void _createBarrageBullet(GameEntity& actor) {
        ++createCnt;
        const auto& record = attribute();
        const Transform* root = RootOf(actor);
        const Vector3 start = PositionOf(actor) + GetRealOffset(root, record.posOffset);
        const Vector3 facing = GetRealForward(root, record.forwardOffset.x, record.forwardOffset.y);
        const GameEntity* bullet = LaunchBlastBullet(*bulletInfo, actor, start, facing);
        if (!bullet) return;
        bullet->bulletComponent()->nPVELocalBulletSkillId = record.skillId;
        RootOf(*bullet)->SetLocalScale(record.bulletScale);
    }

    const BulletInfosData* bulletInfo = nullptr;
    int32_t createCnt = 0;
    /// Seconds since the last bullet. Not reset between runs.
    float shootElapsedTime = 0;
};

}  // namespace

REGISTER_NODE(CreateBowlingBulletNode)
REGISTER_NODE(BOSSCreateBarrageBulletNode)

}  // namespace Quillory
