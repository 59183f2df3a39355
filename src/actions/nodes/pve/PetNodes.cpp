#include "actions/nodes/base/ActionNode.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/ai/BlackboardNames.h"
#include "battle/crowd/Facing.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/navigation/Navigation.h"
#include "engine/time/Time.h"

namespace Quillory {
namespace {

using namespace PbProtocol;
using namespace StringConstant;

/// Values of the blackboard variable "SummonActorState".
enum PetState { kPetResting = 0, kPetMoving = 1, kPetSuspended = 2 };

/// Base class of nodes that control a pet. An earlier node must have summoned the pet and stored it on the blackboard.
/// The node runs as long as the pet exists. Outside the monster mode, it has no effect, and runs until its action is
/// stopped.
template <EActionNodeType Kind, class Record>
class PetNode : public ActionNode<Kind, Record> {
protected:
    explicit PetNode(const char* name) : mName(name) {}

    virtual void Begin() {}
    virtual void Step(GameEntity& pet, const GameEntity& player) = 0;

    BlackboardVariables& Board() const { return this->GetBlackboard(); }
    Vector3 FollowPos() const { return Board().template Get<Vector3>(BBNAME_PVE2_FOLLOW_TARGET_POS); }

private:
    GameEntity* Pet() const { return Board().template Get<GameEntity>(BBNAME_PVE2_SUMMON_ACTOR_TRANSFORM); }

    void OnStart(GameEntity& actor) final {
        // Without a player, which is always the case outside the monster mode, the node does nothing.
        disabled = !PVE2GamePlayUtils::PlayerFor(actor);
        if (disabled) return;
        if (!Pet()) return this->Succeed();
        if (Board().Has(BBNAME_PVE2_FOLLOW_TARGET_POS) && Board().Has(BBKEY_PVE2_ACTOR_STATE)) return Begin();
        Debug::LogError("{0} needs the variables {1} and {2}", mName, BBNAME_PVE2_FOLLOW_TARGET_POS,
                        BBKEY_PVE2_ACTOR_STATE);
        this->Succeed();
    }

    void OnUpdate() final {
        if (disabled || Board().template Get<int>(BBKEY_PVE2_ACTOR_STATE) == kPetSuspended) return;
        GameEntity* pet = Pet();
        if (!pet || !pet->transformComponent()) {
            Debug::LogWarning("{0} , ActorTransform is null , ActionId = {1}", mName,
                              this->actionContext ? this->actionContext->actionID : 0);
            return this->Succeed();
        }
        const GameEntity* player = LocalPlayer();
        if (player && player->transformComponent()) Step(*pet, *player);
    }

    const char* mName;
    bool disabled = false;
};

struct Pve2RandomMoveNodeAttribute : ActionNodeAttribute {
    /// Minimum and maximum time between moves, in seconds.
    float randomMoveTimeStart = 10, randomMoveTimeEnd = 10;
    /// Not used.
    float randomMoveCenterNoise = 1;
    /// Distance in metres that the player has to move before a resting pet follows.
    float playerFollowDistance = 1;
    /// Number of areas in `randomAreaCenter` to use. Their centres are relative to the player, in world space.
    int32_t randomAreaCount = 2;
    std::vector<Vector3> randomAreaCenter = std::vector<Vector3>(4);
    /// Whether the pet can fly, and so doesn't need the navigation mesh.
    bool bFlyUnit = false;
    FIELDS(Pve2RandomMoveNodeAttribute, randomMoveTimeStart, randomMoveTimeEnd, randomMoveCenterNoise,
           playerFollowDistance, randomAreaCount, bFlyUnit, randomAreaCenter)
};

/// Chooses the pet's destination near the player. Chooses a new one from time to time, and when the player moves away.
class Pve2RandomMoveNode final : public PetNode<EActionNodeType_Pve2RandomMoveNode, Pve2RandomMoveNodeAttribute> {
public:
    Pve2RandomMoveNode() : PetNode("RandomMoveNode") {}

private:
    std::string Info() const override { return "随机移动节点"; }

    void Begin() override {
        currentArea = 0;
        changeArea = false;
        PickPoint(*LocalPlayer());
        currentTime += Time::FixedDeltaTime();
    }

    void Step(GameEntity& pet, const GameEntity& player) override {
        constexpr float kArrivalDistance = 0.1f;
        if (currentTime >= nextMoveTime) PickPoint(player);
        else if (Distance(PositionOf(pet), FollowPos()) < kArrivalDistance) Rest(player);
        currentTime += Time::FixedDeltaTime();
    }

    /// Lets the pet rest at its destination. If the player has moved away, the next step chooses a new destination in
    /// the same area, which moves with the player.
    void Rest(const GameEntity& player) {
        Board().Set(BBKEY_PVE2_ACTOR_STATE, kPetResting);
        const float playerMovedBy = Scale(PositionOf(player) - lastPlayerPos, {1, 0, 1}).Length();
        if (playerMovedBy <= attribute().playerFollowDistance) return;
        // Let the next step call `PickPoint`.
        changeArea = false;
        currentTime = nextMoveTime;
    }

    /// Sends the pet to a random point in one of the areas around the player, and chooses the time of the next move.
    void PickPoint(const GameEntity& player) {
        lastPlayerPos = GroundPositionOf(player);
        // Use each area in turn, unless `Rest` has decided to stay in the same one.
        if (changeArea) currentArea = (currentArea + 1) % AreaCount();
        changeArea = true;
        currentTime = 0;
        nextMoveTime = Random::Range(attribute().randomMoveTimeStart, attribute().randomMoveTimeEnd);

        const auto& centres = attribute().randomAreaCenter;
        const Vector3 offset = centres.empty() ? Vector3() : centres[currentArea];
        const Vector2 noise = Random::InsideUnitCircle();
        Vector3 point = lastPlayerPos + offset + Vector3{noise.x, 0, noise.y};
        if (!attribute().bFlyUnit) {
            constexpr float kMaxDistanceToMesh = 3;
            if (const NavLocation onMesh = Navigation::SamplePosition(point, kMaxDistanceToMesh))
                point = onMesh.position;
            else Debug::LogWarning("Find NavMesh Pos Failed ! 2 Pos = {0}", ToText(point));
        }
        Board().Set(BBNAME_PVE2_FOLLOW_TARGET_POS, point);
        Board().Set(BBKEY_PVE2_ACTOR_STATE, kPetMoving);
    }

    /// Returns the player's position, moved vertically onto the navigation mesh.
    static Vector3 GroundPositionOf(const GameEntity& player) {
        Vector3 position = PositionOf(player);
        if (const NavLocation ground = Navigation::SamplePosition(position, 100)) position.y = ground.position.y;
        else Debug::LogWarning("Find NavMesh Pos Failed ! 1 Player Pos = {0}", ToText(position));
        return position;
    }

    static std::string ToText(const Vector3& position) {
        return Format("({0:F2}, {1:F2}, {2:F2})", position.x, position.y, position.z);
    }

    int64_t AreaCount() const {
        const int64_t listed = std::ssize(attribute().randomAreaCenter);
        return std::max<int64_t>(std::min<int64_t>(attribute().randomAreaCount, listed), 1);
    }

    int64_t currentArea = 0;
    /// `currentTime`: seconds since the last destination was chosen. `nextMoveTime`: seconds until the next one.
    float currentTime = 0, nextMoveTime = 0;
    /// Whether the next destination is in the next area.
    bool changeArea = false;
    /// Position of the player when the last destination was chosen.
    Vector3 lastPlayerPos;
};

struct SmoothFollowAttribute : ActionNodeAttribute {
    float smoothFollowTime = 0.5f;
    /// The actor only starts to move when the goal is farther away than this. It then moves all the way to the goal.
    float smoothFollowDistance = 1;
    bool enablePlayAnimation = false;
};

/// Moves an actor smoothly to a goal that may itself be moving.
class SmoothFollower {
public:
    /// Moves the actor. Returns false if it stands still.
    bool Move(const GameEntity& actor, const Vector3& goal, const SmoothFollowAttribute& settings) {
        TransformComponent& transform = *actor.transformComponent();
        const bool isStandingStill = !isSmoothFollow;
        if (isStandingStill) {
            if (Distance(goal, transform.GetPosition()) <= settings.smoothFollowDistance) return false;
            smoothFollowPos = transform.GetPosition();
        }
        smoothFollowPos =
            SmoothDamp(smoothFollowPos, goal, smoothFollowVel, settings.smoothFollowTime, Time::DeltaTime());
        transform.SetPosition(smoothFollowPos);
        // Let the visible model move there gradually until the next step.
        transform.SetLerpTime(Time::FixedDeltaTime());
        isSmoothFollow = Distance(smoothFollowPos, goal) >= 0.001f;
        return true;
    }

    bool HasArrived() const { return !isSmoothFollow; }

    /// Updates the walking animation. An actor without a `ForwardComponent` keeps its animation when it arrives.
    void Animate(const GameEntity& actor, const Vector3& facing, const SmoothFollowAttribute& settings) const {
        if (!settings.enablePlayAnimation || !actor.animatorComponent()) return;
        if (HasArrived() && !actor.forwardComponent()) return;
        const Vector3 velocity = HasArrived() ? Vector3() : smoothFollowVel;
        PVE2GamePlayUtils::SetAnimatorParams(velocity, facing, *actor.animatorComponent());
    }

    /// Makes the actor face a direction, ignoring its vertical part.
    static void SetHeading(const GameEntity& actor, const Vector3& direction) {
        if (auto* facing = actor.forwardComponent())
            facing->SetEulerAngle({0, std::atan2(direction.x, direction.z) * kRadiansToDegrees, 0});
    }

private:
    Vector3 smoothFollowPos, smoothFollowVel;
    /// Whether the actor is moving to the goal.
    bool isSmoothFollow = false;
};

struct Pve2SmoothFollowNodeAttribute : SmoothFollowAttribute {
    /// Whether the pet faces the same way as the camera when it has arrived. If false, it faces away from the player.
    bool face2CameraForward = false;
    FIELDS(Pve2SmoothFollowNodeAttribute, smoothFollowTime, smoothFollowDistance, face2CameraForward,
           enablePlayAnimation)
};

/// Moves the pet to its destination, which another node has stored on the blackboard.
class Pve2SmoothFollowNode final : public PetNode<EActionNodeType_Pve2SmoothFollowNode, Pve2SmoothFollowNodeAttribute> {
public:
    Pve2SmoothFollowNode() : PetNode("SmoothFollowNode") {}

private:
    std::string Info() const override { return "平滑跟随节点"; }

    void Begin() override { mFollower = {}; }

    /// Moves the pet towards its destination.
    void Step(GameEntity& pet, const GameEntity& player) override {
        const Vector3 goal = FollowPos();
        if (!mFollower.Move(pet, goal, attribute())) return;
        if (pet.forwardComponent()) PVE2GamePlayUtils::Face2Position(pet, PositionOf(pet), goal);
        Vector3 facing = pet.transformComponent()->GetForward();
        if (mFollower.HasArrived()) {
            // A resting pet looks in the same direction as the camera, or away from the player.
            const Camera* camera = attribute().face2CameraForward ? MainCamera() : nullptr;
            const Vector3 awayFromPlayer = goal - PositionOf(player);
            facing = camera ? camera->GetTransform().Forward() : awayFromPlayer;
            SmoothFollower::SetHeading(pet, facing);
        }
        mFollower.Animate(pet, facing, attribute());
    }

    SmoothFollower mFollower;
};

struct Pve2SmoothFollowActorNodeAttribute : SmoothFollowAttribute {
    /// Offset from the owner, in the owner's local space.
    Vector3 offset;
    FIELDS(Pve2SmoothFollowActorNodeAttribute, smoothFollowTime, smoothFollowDistance, enablePlayAnimation, offset)
};

/// Keeps the actor next to its owner, facing the same way. Outside the monster mode, the node has no effect, and runs
/// until its action is stopped.
class Pve2SmoothFollowActorNode final
    : public ActionNode<EActionNodeType_Pve2SmoothFollowNode, Pve2SmoothFollowActorNodeAttribute> {
    std::string Info() const override { return "平滑跟随节点"; }

    void OnStart(GameEntity& actor) override {
        mFollower = {};
        disabled =
            GameModelId() != EGameModeType_PVE || !actor.renderTransformComponent() || !actor.transformComponent();
        if (disabled) return;
        ownEntity = actor.ownIndex() != 0 ? FindEntity(actor.ownIndex()) : nullptr;
        if (!ownEntity || !ownEntity->transformComponent()) Succeed();
    }

    /// Keeps the actor next to its owner.
    void OnUpdate() override {
        if (disabled || !entity) return;
        const TransformComponent* owner = ownEntity ? ownEntity->transformComponent() : nullptr;
        if (!owner) {
            Debug::LogWarning("SmoothFollowNode , ActorTransform is null , ActionId = {0}",
                              actionContext ? actionContext->actionID : 0);
            return Succeed();
        }
        const Vector3 goal = owner->GetPosition() + GetRealOffset(owner->GetRoot(), attribute().offset);
        if (!mFollower.Move(*entity, goal, attribute())) return;
        SmoothFollower::SetHeading(*entity, owner->GetForward());
        mFollower.Animate(*entity, entity->transformComponent()->GetForward(), attribute());
    }

    EntityRef ownEntity;
    bool disabled = false;
    SmoothFollower mFollower;
};

}  // namespace

REGISTER_NODE(Pve2RandomMoveNode)
REGISTER_NODE(Pve2SmoothFollowNode)
REGISTER_NODE(Pve2SmoothFollowActorNode)

}  // namespace Quillory
