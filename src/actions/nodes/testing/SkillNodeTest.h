#pragma once

#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Base of the tests of the monster mode's skills: a player at the origin who looks along z, and elites, whose hits
/// arrive as records. Change the rows, `Define` trees, then `EnterCave`.
class SkillNodeTest : public WeaponNodeTest {
protected:
    /// The skill and its buff; its bullet, which flies 15 m a second (1 m a step) for 2 s and hurts within 0.5 m.
    static constexpr int32_t kSkill = 550001, kBullet = 201;
    /// The bullets' logic object, with a child "main".
    static constexpr const char* kLogic = "Test/Logic";

    SkillNodeTest();

    /// A node with `skillId`, and `bulletId` where it has one.
    static std::string Node(const std::string& name, const std::string& record = {}, bool withBullet = true);
    /// The nodes below the repeating composite of the skill.
    int32_t DefineSkill(const std::string& nodes, const std::string& compositeFields = {});
    /// The `buff_params` of the skill.
    void SetLevels(std::vector<std::string> levels) {
        buffRows.infos[0].buff_params.Make().strlist = std::move(levels);
    }
    PbProtocol::BulletInfosData& Row() { return bulletRows.infos[bulletRows.infos.size() - 1]; }

    void EnterCave();
    /// With a model, skills and all upgrades at 1.
    GameEntity& NewActor(int32_t index, Who who) override;
    /// Of the other camp, with a radius of 0.5 m, hit 1 m above his place.
    GameEntity& AddElite(int32_t index, const Vector3& position);
    /// As the server tells it.
    void GiveLevel(int32_t level);

    static ActorLocalSkillEffectComponent& EffectsOf(const GameEntity& actor);
    /// The player's, in the order of their keys.
    std::vector<const PVE2BulletRenderData*> Bullets() const;
    /// Of all bullets that fly.
    size_t BulletEntities() const;
    /// The targets of the hits of so many steps.
    std::vector<int32_t> HitsIn(int steps);

    PbProtocol::BuffInfos buffRows{.infos = {{.tblId = kSkill}}};
    GameEntity* player = nullptr;
};

}  // namespace Quillory
