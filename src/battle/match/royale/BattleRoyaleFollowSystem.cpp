#include "battle/match/royale/BattleRoyaleFollowSystem.h"

#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/match/BattleData.h"
#include "battle/match/royale/BattleRoyaleFollowComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"

namespace Quillory {

void BattleRoyaleFollowSystem::Execute() {
    const auto players = Matcher::AllOf<BattleRoyaleFollowComponent, StateComponent, RenderTransformComponent>();
    for (GameEntity& player : need(GetFightGame(), "battle").world().GetGroup(players).GetEntities()) {
        StartLanding(player);
        ApplyFollowIndex(player);
        Follow(player);
    }
}

void BattleRoyaleFollowSystem::StartLanding(const GameEntity& player) {
    BattleRoyaleFollowComponent& follow = *player.battleRoyaleFollowComponent();
    auto* actions = player.actionV2Component();
    if (!follow.isInit || !actions || !HasState(player, State::BattleRoyaleLand)) return;
    actions->Add(battleRoyaleLandActionId()).isInterrupt = true;
    follow.isInit = false;
}

void BattleRoyaleFollowSystem::ApplyFollowIndex(const GameEntity& player) {
    BattleRoyaleFollowComponent& follow = *player.battleRoyaleFollowComponent();
    if (!std::exchange(follow.isDirty, false)) return;
    follow.followEntity = follow.followIndex != 0 ? FindEntity(follow.followIndex) : nullptr;
    if (follow.followIndex != 0) player.stateComponent()->AddState(State::Follow);
    else player.stateComponent()->RemoveState(State::Follow);
}

/// Makes the player face and move like the followed teammate while both are in the air. A player who comes down from
/// the air at the start of a battle royale has the state `BattleRoyaleLand`.
void BattleRoyaleFollowSystem::Follow(const GameEntity& player) {
    BattleRoyaleFollowComponent& follow = *player.battleRoyaleFollowComponent();
    const GameEntity* leader = follow.followEntity.Get();
    const bool leaderFalls =
        leader && HasState(*leader, State::BattleRoyaleLand) && !HasState(*leader, State::OnGrounded);
    if (!leaderFalls || HasState(player, State::OnGrounded)) {
        follow.followEntity = nullptr;
        return player.stateComponent()->RemoveState(State::Follow);
    }
    // An action may have removed this state.
    if (!HasState(player, State::Follow)) return;
    if (const auto* transform = leader->transformComponent())
        player.renderTransformComponent()->SetForward(transform->GetForward());
    // `dir` is the teammate's velocity. Only take over its direction: `VelocityComponent` multiplies this by the
    // player's own speed.
    if (auto* velocity = player.velocityComponent(); velocity && follow.isFollowerMoving)
        velocity->SetBase_velocity(follow.dir.Normalized());
}

REGISTER_ENTITY_COMPONENT(BattleRoyaleFollowComponent)

}  // namespace Quillory
