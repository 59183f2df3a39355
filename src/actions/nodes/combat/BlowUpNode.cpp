#include "actions/nodes/base/ActionNode.h"
#include "actions/runner/ActionV2Component.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/damage/DamageInfoComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/queries/ActorQueries.h"
#include "core/managers/Manager.h"
#include "render/audio/AudioManager.h"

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

    void OnTick(GameEntity& actor) override {
        const auto* data = actor.actorDataComponent();
        if (!data) return;
        const Vector3 position = PositionOf(actor);
        const size_t before = damageIndexList.size();
        bool touchesLiving = false;
        for (const EntityRef& target : OverlapSphereWithPlayer(position, attribute().radius, data->Camp)) {
            // Skip the actor itself: if it has no camp (0), it counts as its own enemy.
            if (target == &actor) continue;
            touchesLiving |= target->stateComponent() && !HasState(*target, State::Dead);
            const auto index = static_cast<int32_t>(target->Index());
            if (actor.isLocalPlayer() && std::ranges::count(damageIndexList, index) == 0)
                damageIndexList.push_back(index);
        }
        // Report the hits after the loop: a hit may trigger another query, which overwrites the list of targets.
        for (size_t i = before; i < damageIndexList.size() && entity; ++i) Hit(actor, damageIndexList[i], position);
        if (touchesLiving && attribute().isBreak && entity) EndAction(actor, position);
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

    void EndAction(const GameEntity& actor, const Vector3& position) const {
        if (!actor.actionV2Component()) return;
        actor.actionV2Component()->Remove(actionContext->actionID);
        if (auto* audio = Manager::Get<AudioManager>())
            audio->PlaySoundByClipID(attribute().audioID, position, false, false, 0, 5);
    }

    std::vector<int32_t> damageIndexList;
};

}  // namespace

REGISTER_NODE(BlowUpNode)

}  // namespace Quillory
