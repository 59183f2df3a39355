#include "battle/ai/nodes/BotWalking.h"

#include "battle/ActorHelpers.h"
#include "battle/TimeManager.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/render/DebugDraw.h"

namespace Quillory {

namespace {

constexpr size_t kMaxPathCorners = 256;

/// Returns the corners of the agent's path. They are valid until the next call.
std::span<const Vector3> PathCorners(const NavMeshAgent& agent) {
    static std::array<Vector3, kMaxPathCorners> ms_kPathCorners;
    return std::span(ms_kPathCorners).first(agent.GetCorners(ms_kPathCorners));
}

}  // namespace

bool MayWalk(const GameEntity& bot) {
    return bot.localControlComponent() && bot.localControlComponent()->MayMove();
}

void SetVelocityTowards(const GameEntity& bot, const Vector3& point) {
    auto* velocity = bot.velocityComponent();
    if (!velocity || !bot.isAI()) return;
    const Vector3 toPoint = point - PositionOf(bot), direction = Vector3{toPoint.x, 0, toPoint.z}.Normalized();
    // The component multiplies the base velocity by the bot's speed, so only the direction is set here.
    velocity->SetBase_velocity(direction);
    if (auto* body = bot.rigibodyComponent()) {
        // Despite its name, `moveDir` is the bot's movement in one fixed step, in metres.
        const bool hasArrived = direction == Vector3();
        body->moveDir = hasArrived ? Vector3() : velocity->Velocity() * TimeManager::LogicFrameDeltaTime();
    }
}

void StopWalking(const GameEntity& bot, NavMeshAgent& agent, AIContextComponent& context) {
    if (agent.IsOnNavMesh()) agent.isStopped = true;
    agent.speed = 0;
    SetVelocityTowards(bot, PositionOf(bot));
    context.StopNavigation();
}

void TurnTowards(GameEntity& bot, const Vector3& point) {
    const Vector3 direction = point - PositionOf(bot);
    AIUtilities::Face2Position(FacingOf(bot), direction, bot, IndexOf<SmoothRotateComponent>, /*bImmediate=*/false);
}

std::optional<Vector3> NextCornerOf(const NavMeshAgent& agent, const Vector3& position) {
    constexpr float kReachedDistance = 0.5f;
    const auto corners = PathCorners(agent);
    // `PathCorners` doesn't return more corners than this, so the path may be longer.
    const bool mayBeIncomplete = corners.size() == kMaxPathCorners;
    if (mayBeIncomplete) return std::nullopt;
    for (const Vector3& corner : corners) {
        if ((corner - position).SquaredLength() > kReachedDistance * kReachedDistance) return corner;
    }
    return std::nullopt;
}

const char* NameOf(NavigationType type) {
    static constexpr std::array kTypes = {"Enemy", "Prop",     "Area",      "Patrol", "FootBall",
                                          "None",  "GoldCoin", "CowboyHat", "Weapon", "Energy"};
    return kTypes[static_cast<size_t>(type) % kTypes.size()];
}

void DrawPath(const NavMeshAgent& agent, const GameEntity* target, const Vector3& next) {
    constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};
    constexpr Vector3 kUp = Vector3::Up();
    if (target) DebugDraw::Sphere(PositionOf(*target), 0.1f, kRed);
    DebugDraw::Sphere(next + kUp, 1, kBlue);
    const auto corners = PathCorners(agent);
    for (size_t i = 1; i < corners.size(); ++i) DebugDraw::Line(corners[i - 1] + kUp, corners[i] + kUp, kGreen);
    if (!corners.empty()) DebugDraw::Sphere(corners.back(), 0.5f, kRed);
}

}  // namespace Quillory
