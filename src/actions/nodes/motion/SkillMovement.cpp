#include "actions/nodes/motion/SkillMovement.h"

#include "actions/runner/ActionMessages.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/simulation/SkillStateModifierLocator.h"
#include "battle/queries/ActorQueries.h"
#include "battle/queries/Regions.h"

namespace Quillory {

GameEntity* FirstTargetOf(const ActionV2Context& context) {
    return context.targetDatas.empty() ? nullptr : FindEntity(context.targetDatas.front().index);
}

namespace SkillMovement {

using namespace PbProtocol;

void AddedSpeed::Add(const GameEntity& actor, float speed) {
    // Add up what has taken effect so far. This may exclude the last speed: the next move to the server contains only
    // one speed, so a new speed replaces one that hasn't been sent yet.
    mEarlierSpeed = SpeedToRemove();
    mLastSpeed = speed;
    mIsLastSent = nullptr;

    if (!IsLocalPlayerSimulatedByServer(actor)) {
        if (auto* velocity = actor.velocityComponent()) velocity->AddSkillSpeed(speed);
        return;
    }
    InputStateComponent* nextMove = actor.inputStateComponent();
    nextMove->ActiveActionID = ESAT_SkillSpeed;
    nextMove->SetPendingSkillSpeed(Vector3::One() * speed);
    // `SetPendingSkillSpeed` has created this flag for the new speed. `InputStateSampleSystem` sets it to true when it
    // sends the move.
    mIsLastSent = nextMove->bPendingSkillSpeedisAddCmd;
}

void EndSkillMovement(GameEntity& actor, const ActionV2Context* context) {
    if (!actor.inputStateComponent()) return;
    SkillStateModifierLocator::ExistSkillSim(actor, context ? context->actionID : 0, /*bClearDirType=*/true);
}

void StoreSkillHint(const GameEntity& actor, const ActionV2Context& context, EActionNodeType type, float value) {
    if (!context.isAction) ActionMessages::StoreMovementHint(actor, type, value);
}

bool SuspendAI(const GameEntity& bot) {
    auto* navigation = bot.agentComponent();
    if (!navigation) return false;
    if (navigation->agent) navigation->agent->updatePosition = false;
    navigation->isDisableAILogic = true;
    return true;
}

void ResumeAI(const GameEntity& bot, float maxDistanceToMesh) {
    auto* navigation = bot.agentComponent();
    if (!navigation) return;
    navigation->isDisableAILogic = false;
    if (!navigation->agent) return;
    navigation->agent->updatePosition = true;
    Vector3 onMesh;
    AIUtilities::SamplePostionInNavMesh(PositionOf(bot), maxDistanceToMesh, onMesh);
    navigation->agent->Warp(onMesh);
}

void QueueAction(const GameEntity& actor, int32_t actionId) {
    if (auto* actions = actor.actionV2Component()) actions->Add(actionId);
}

void Detonate(const GameEntity& actor, const Blast& blast) {
    const auto* data = actor.actorDataComponent();
    if (!actor.isLocalPlayer() || !data) return;
    const auto* skills = actor.skillComponent();
    const bool hasZones = blast.headHitRadius != 0 || blast.fullDamageRadius != 0;

    // Report the hits after the loop: a hit may trigger another query, which overwrites the list of targets.
    std::vector<DamageHit> hits;
    for (const EntityRef& target : OverlapSphereWithPlayer(blast.centre, blast.radius, data->Camp)) {
        EActorPartType part = EActorPartType_Body;
        // The server treats 0 like 1: the distance doesn't reduce the damage.
        float ratio = 0;
        if (hasZones) {
            BlastDamageCal(blast.centre, PositionOf(*target), blast.headHitRadius, blast.fullDamageRadius,
                           blast.damageRatioBeyond, part, ratio);
        }
        hits.push_back({.sourceIndex = ActorIndex(actor),
                        .targetIndex = ActorIndex(*target),
                        .part = part,
                        .weaponOrSkillId = skills ? skills->GetCurrentSkillId(ESkillSlotType_Weapon) : 0,
                        .damageType = blast.damageType,
                        .pos = blast.centre,
                        .powerRatio = ratio});
    }
    for (const DamageHit& hit : hits) ReportHit(hit);
}

}  // namespace SkillMovement

}  // namespace Quillory
