#include "battle/AISwitchComponent.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/ai/nodes/BotWalking.h"
#include "battle/ai/nodes/SearchHelpers.h"
#include "engine/navigation/NavMeshAgent.h"

namespace Quillory {
namespace {

/// Makes the bot step aside when another player or bot comes too close. Needed because navigation agents don't avoid
/// each other. Runs in parallel with the bot's other nodes, until it is interrupted.
class StepAside final : public DefaultActionV2 {
public:
    FIELDS(StepAside, _distance, _speed)

private:
    void Execute() override {}

    /// Called in each tick. Chooses the velocity with which the bot steps aside until the next tick.
    void Update() override {
        constexpr float kArrivalDistance = 0.5f;
        if (!Bot().isAI() || !IsOnFoot() || !MayWalk(Bot())) return;
        if (AISwitches().StopMove || Context().CheckActionState(AIActionState::Idle)) return;
        // Don't step aside at the end of the path, or the bot would never arrive if somebody stood next to its goal.
        if (Agent()->HasPath() && Agent()->RemainingDistance() < kArrivalDistance) return;

        // `AIAgentSystem` moves the bot with this velocity. The next tick will probably follow after the same time as
        // this one.
        const float expectedTimeToNextTick = Context().sinceTick;
        AgentComponent& bot = *Bot().agentComponent();
        bot.stepAsideVelocity = DirectionFromOthers() * _speed;
        bot.stepAsideTime = expectedTimeToNextTick;
    }

    /// Returns the direction away from others. The closer they are, the longer the vector, up to a length of 1.
    Vector3 DirectionFromOthers() const {
        // The weight of another actor grows from 0 at `_distance` to this value at distance 0. A length above 1 is
        // limited at the end, so the bot already steps aside at full speed before the distance is 0.
        constexpr float kMaxWeight = 2;
        Vector3 direction;
        for (const GameEntity& other : PlayersOfBattle().GetEntities()) {
            if (!IsOther(other) || HasState(other, State::Dead) || DistanceTo(other) >= _distance) continue;
            Vector3 away = Position() - PositionOf(other);
            away.y = 0;
            // If both are at the same position, they step in opposite directions.
            if (away == Vector3()) away = Vector3::Right() * (Bot().Index() < other.Index() ? 1 : -1);
            away = away.Normalized();
            // Step not only away from the other actor, but also to the side. Otherwise, an actor behind the bot would
            // keep pushing it forwards.
            const Vector3 aside = away + Cross(Vector3::Up(), away);
            direction += aside * (kMaxWeight - kMaxWeight * DistanceTo(other) / _distance);
        }
        return direction.Length() > 1 ? direction.Normalized() : direction;
    }

    /// `_distance` is in metres, `_speed` in metres per second.
    float _distance = 1.2f, _speed = 6;
};

}  // namespace

REGISTER_NODE(StepAside)

}  // namespace Quillory
