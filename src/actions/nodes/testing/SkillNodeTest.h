#pragma once

#include "actions/nodes/testing/WeaponNodeTest.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

/// Base class for tests of the monster mode's skills. The player stands at the origin and looks along z. The server
/// records the player's hits on elite monsters. First change the rows of the config tables (such as `buffRows`) and
/// define actions with `DefineSkill`, then call `EnterCave`.
class SkillNodeTest : public WeaponNodeTest {
protected:
    /// ID of the skill, and of its buff.
    static constexpr int32_t kSkill = 550001;
    /// ID of the skill's bullet. It flies at 15 m/s (1 m per step) for 2 s, and has a radius of 0.5 m.
    static constexpr int32_t kBullet = 201;
    /// Asset path of the template from which bullets are created. The template has a child "main".
    static constexpr const char* kBulletTemplate = "Test/Logic";

    SkillNodeTest();

    /// Whether a node has the attribute `bulletId`, which then selects the bullet `kBullet`.
    enum BulletAttribute { WithoutBullet, WithBullet };
    /// Returns the JSON of a node that belongs to the skill `kSkill`. `record` can contain further attributes.
    static std::string Node(const std::string& name, const std::string& record = {},
                            BulletAttribute bullet = WithBullet);
    /// Defines the skill's action, and returns its ID. `nodes` (JSON) become the children of the action's root node, a
    /// `PassiveRepeatedRegistNode`.
    int32_t DefineSkill(const std::string& nodes, const std::string& compositeFields = {});
    /// Sets the skill's `buff_params`, one string for each level.
    void SetLevels(std::vector<std::string> levels) {
        buffRows.infos[0].buff_params.Make().strlist = std::move(levels);
    }

    /// Value of `interval` for a skill that fires only once during a test.
    static constexpr float kOnlyOnce = 100;
    /// What a skill fires at one level. The intervals are in seconds.
    struct BulletLevel {
        float searchRadius = 0, interval = 1;
        int bullets = 1;
    };
    /// The same for skills with the second format of parameters (`isBuffParam2`).
    struct VolleyLevel {
        float interval = 1;
        int volleys = 1, bulletsPerVolley = 1;
    };
    void SetBulletLevels(const std::vector<BulletLevel>& levels);
    void SetVolleyLevels(const std::vector<VolleyLevel>& levels);

    PbProtocol::BulletInfosData& Row() { return bulletRows.infos[bulletRows.infos.size() - 1]; }

    void EnterCave();
    /// Adds an actor with a model and skill effects. Its upgrades multiply values by 1, so they have no effect.
    GameEntity& NewActor(int32_t index, ActorKind who) override;
    /// Adds an elite monster with a radius of 0.5 m and a height of 1 m.
    GameEntity& AddElite(int32_t index, const Vector3& position);
    /// Changes the level of the player's skill, as if the server had sent it.
    void SetSkillLevel(int32_t level);

    static ActorLocalSkillEffectComponent& EffectsOf(const GameEntity& actor);
    /// Returns the bullets of the player's skill, ordered by key.
    std::vector<const PVE2BulletRenderData*> Bullets() const;
    /// Returns the number of bullets in flight, regardless of who fired them.
    size_t BulletEntities() const;
    /// Runs the given number of steps, and returns the targets of all hits during those steps.
    std::vector<int32_t> TargetsHitDuring(int steps);
    std::vector<int32_t> TargetsHitIn(float seconds) {
        return TargetsHitDuring(static_cast<int>(std::lround(seconds * kStepsPerSecond)));
    }

    PbProtocol::BuffInfos buffRows{.infos = {{.tblId = kSkill}}};
    GameEntity* player = nullptr;
};

}  // namespace Quillory
