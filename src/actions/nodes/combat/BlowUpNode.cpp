#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/queries/ActorQueries.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct BlowUpNodeAttribute : ActionNodeAttribute {
    float radius = 0;
    /// Sound that plays when the action ends because an enemy is near (see `isBreak`).
    int32_t audioID = 0;
    /// Whether the action ends as soon as a living enemy is within the radius.
    bool isBreak = false;

    FIELDS(BlowUpNodeAttribute, radius, audioID, isBreak)
};

/// Damages each enemy within the radius once per run, even if the enemy is dead. Only the local player deals damage.
class BlowUpNode final : public ActionNode<EActionNodeType_BlowUpNode, BlowUpNodeAttribute> {
    void OnStart(GameEntity&) override { damageIndexList.clear(); }

    /// Hits each enemy nearby once per run, dead or alive. If `isBreak` is set, a living enemy also ends the action.
    void OnTick(GameEntity& actor) override {
        const auto* data = actor.actorDataComponent();
        if (!data) return;
        const Vector3 position = PositionOf(actor);

        // Each client only reports the hits of its own player. A bot that runs this node deals no damage.
        const bool dealsDamage = actor.isLocalPlayer();

        // First add the enemies that haven't been hit yet to `damageIndexList`. Don't report them in the same loop: a
        // hit may trigger another query, which overwrites the list of targets.
        const size_t oldCount = damageIndexList.size();
        bool isLivingEnemyNear = false;
        for (const EntityRef& target : OverlapSphereWithPlayer(position, attribute().radius, data->Camp)) {
            // Camp 0 is hostile to everybody, so an actor in this camp also finds itself.
            if (target == &actor) continue;
            isLivingEnemyNear |= target->stateComponent() && !HasState(*target, State::Dead);
            const int32_t index = ActorIndex(*target);
            const bool isNew = std::ranges::count(damageIndexList, index) == 0;
            if (isNew && dealsDamage) damageIndexList.push_back(index);
        }

        for (size_t i = oldCount; i < damageIndexList.size() && ActorExists(); ++i)
            Hit(actor, damageIndexList[i], position);
        if (ActorExists() && isLivingEnemyNear && attribute().isBreak) EndAction(actor, position);
    }

    static void Hit(const GameEntity& actor, int32_t target, const Vector3& position) {
        const auto* skills = actor.skillComponent();
        ReportHit({.sourceIndex = static_cast<int32_t>(actor.Index()),
                   .targetIndex = target,
                   .part = EActorPartType_Body,
                   .weaponOrSkillId = skills ? skills->GetCurrentSkillId(ESkillSlotType_Weapon) : 0,
                   .damageType = EDamageType_Collide,
                   .pos = position,
                   .powerRatio = 0});
    }

    /// Plays the sound. The action itself ends in the next step of the action system.
    void EndAction(const GameEntity& actor, const Vector3& position) const {
        if (!actor.actionV2Component()) return;
        actor.actionV2Component()->Remove(actionContext->actionID);
        PlayNodeSound(attribute().audioID, position, /*byOtherPlayer=*/false);
    }

    /// Indices of the enemies that have been hit in this run.
    std::vector<int32_t> damageIndexList;
};

}  // namespace

REGISTER_NODE(BlowUpNode)

}  // namespace Quillory
