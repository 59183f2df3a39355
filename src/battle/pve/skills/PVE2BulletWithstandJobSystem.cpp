#include "battle/ActorHelpers.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/PVE2BulletRenderData.h"
#include "battle/pve/skills/SideOverlaps.h"
#include "battle/weapons/bullets/BulletTags.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "ecs/world/WorldModule.h"

namespace Quillory {

/// Marks bullets that are destroyed by an enemy bullet. Marked bullets explode in their next step.
class PVE2BulletWithstandJobSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    PVE2BulletWithstandJobSystem() : CommonSystem(Matcher::AllOf<BulletWithstandComponent, TransformComponent>()) {}

    void FixedExecute() override {
        if (count() == 0 || !mBoxes.ClearIfSceneIsReady()) return;

        // Add a box for each bullet, and list the tags of all bullets in `mTags`.
        mTags.clear();
        AddSide<TagMonsterBulletComponent>(SideOverlaps::Monster);
        AddSide<TagRoleBulletComponent>(SideOverlaps::Role);
        // The entities of this system are the bullets that can destroy others ("shields"). Add a probe for each of
        // them, which finds the enemy boxes that it overlaps.
        GetEntities(entities);
        for (size_t slot = 0; slot < entities.size(); ++slot) _packBulletWithStandData(slot);

        mBoxes.ForEachOverlap([this](int32_t shield, int32_t other) { _handleBulletDestroy(shield, other); });
    }

private:
    static Bounds BoxOf(const GameEntity& bullet, float radius) {
        return {PositionOf(bullet), Vector3::One() * radius};
    }

    /// Adds a box for each bullet of one side. The value stored with the box is the bullet's index in `mTags`.
    template <class Tag>
    void AddSide(SideOverlaps::Side side) {
        static const Matcher kBullets = Matcher::AllOf<Tag, TransformComponent>();
        for (const GameEntity& bullet : Crowd::World().GetGroup(kBullets).GetEntities()) {
            BulletTag* tag = bullet.GetComponent<Tag>();
            mBoxes.Add(side, BoxOf(bullet, tag->bulletRadius), static_cast<int32_t>(mTags.size()));
            mTags.push_back(tag);
        }
    }

    /// Adds a probe that finds the enemy bullets near `entities[slot]`. The probe's ID is `slot`.
    void _packBulletWithStandData(size_t slot) {
        const GameEntity& bullet = *entities[slot];
        const auto side = bullet.HasComponent<TagRoleBulletComponent>() ? SideOverlaps::Role : SideOverlaps::Monster;
        mBoxes.AddProbe(side, {.posBound = BoxOf(bullet, bullet.bulletWithstandComponent()->bulletRadius),
                               .id = static_cast<int32_t>(slot)});
    }

    /// Called if a shield (an index in `entities`) touches another bullet (an index in `mTags`). Marks this bullet if
    /// the shield can destroy it.
    void _handleBulletDestroy(int32_t shield, int32_t other) const {
        const auto& stopped = entities[shield]->bulletWithstandComponent()->includeBulletIds;
        if (std::ranges::find(stopped, mTags[other]->bulletId) != stopped.end()) mTags[other]->isDestroy = true;
    }

    SideOverlaps mBoxes;
    /// Only valid during a step. `entities`: bullets that can destroy others. `mTags`: the tags of all bullets.
    std::vector<GameEntity*> entities;
    std::vector<BulletTag*> mTags;
};

REGISTER_SYSTEM(PVE2BulletWithstandJobSystem)

}  // namespace Quillory
