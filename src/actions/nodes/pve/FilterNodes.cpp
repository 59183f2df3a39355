/*
 * Ties a filter on a skill's bullets to the lifetime of an action node. The shared base picks the
 * component on start, keeps the key that `AddFilter` returns, and uses both to remove the filter
 * on stop. The concrete nodes differ in their attributes and in the kind of filter they request.
 */
#include "actions/nodes/pve/SkillNodes.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// Base class of nodes that add a filter for a skill's bullets, and remove it when they end.
template <class Record>
class FilterNode : public ActionNode<EActionNodeType_CreateReboundBulletNode, Record> {
    /// Adds the filter and returns its key.
    virtual int32_t AddFilter(ActorLocalSkillEffectComponent& effects) const = 0;

    // Final, like `OnStop`, so that derived nodes can't break the pairing of adding and removing.
    void OnStart(GameEntity& actor) final {
        const GameEntity* holder = SkillNodes::HolderOf(actor, this->attribute().isSummonUse);
        mEffects = holder ? holder->actorLocalSkillEffectComponent() : nullptr;
        // Falls back to the actor's own component if there is no holder or the holder lacks one.
        if (!mEffects) mEffects = actor.actorLocalSkillEffectComponent();
        if (mEffects) mKey = AddFilter(*mEffects);
    }

    void OnStop() final {
        // Uses the component remembered at the start instead of looking up the holder again.
        // Clearing it first means that a repeated stop, or one after a start without a component,
        // removes nothing.
        if (const auto effects = std::exchange(mEffects, nullptr)) effects->RemoveTargetFilterByKey(mKey);
    }

    Ref<ActorLocalSkillEffectComponent> mEffects;
    // Only meaningful while `mEffects` is set; 0 doesn't mark a missing filter.
    int32_t mKey = 0;
};

struct RegistCollisionFilterNodeAttribute : ActionNodeAttribute {
    int32_t skillId = 0;
    /// Whether to add the filter to the actor's summoner instead.
    bool isSummonUse = false;
    FIELDS(RegistCollisionFilterNodeAttribute, skillId, isSummonUse)
};

struct RegistBulletFilterNodeAttribute : RegistCollisionFilterNodeAttribute {
    int32_t bulletId = 0;
    FIELDS(RegistBulletFilterNodeAttribute, skillId, bulletId, isSummonUse)
};

class RegistCollisionFilterNode final : public FilterNode<RegistCollisionFilterNodeAttribute> {
    int32_t AddFilter(ActorLocalSkillEffectComponent& effects) const override {
        return effects.AddBulletFilter(attribute().skillId);
    }
};

class RegistDamageFilterNode final : public FilterNode<RegistBulletFilterNodeAttribute>, public IPreloadable {
    void Preload(ActionPreload& load) const override { load.PveBullet(attribute().bulletId); }

    int32_t AddFilter(ActorLocalSkillEffectComponent& effects) const override {
        return effects.AddBulletExplodedAOEFilter(attribute().skillId, attribute().bulletId);
    }
};

class RegistReboundFilterNode final : public FilterNode<RegistBulletFilterNodeAttribute> {
    int32_t AddFilter(ActorLocalSkillEffectComponent& effects) const override {
        return effects.AddBulletReboundFilter(attribute().skillId, attribute().bulletId);
    }
};

}  // namespace

// The node classes have internal linkage, so they must be registered in this file.
REGISTER_NODE(RegistCollisionFilterNode)
REGISTER_NODE(RegistDamageFilterNode)
REGISTER_NODE(RegistReboundFilterNode)

}  // namespace Quillory
