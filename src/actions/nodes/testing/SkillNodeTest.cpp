/*
 * Stages a monster mode battle in which the player's skill fires at elite monsters. The
 * constructor prepares one bullet, one skill level and two more values for `Observe`. `EnterCave`
 * hands the buff table over before it enters the battle, so levels must be set by then. After
 * that, `SetSkillLevel` notifies the skill's nodes, steps let the bullets fly, and the hits are
 * read back as a list of targets.
 */
#include "actions/nodes/testing/SkillNodeTest.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/combat/buffs/BuffComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/SceneObject.h"
#include "engine/scenery/MeshCombiner.h"

namespace Quillory {

using namespace PbProtocol;

SkillNodeTest::SkillNodeTest() {
    // At 15 m/s for 2 s, a bullet gets 30 m far, in 30 steps.
    bulletRows.infos.Add({.tblId = kBullet,
                          .model_path = kModel,
                          .bullet_speed = 15,
                          .bullet_radius = 0.5f,
                          .damage_inner_radius = 0.2f,
                          .bullet_exist_time = 2,
                          .logic_model = kBulletTemplate});
    // A default for tests that don't care about levels. Setting other levels replaces it entirely.
    SetBulletLevels({{.searchRadius = 1, .interval = kOnlyOnce, .bullets = 1}});
    content.Bundle("skills.vessand")
        .Add(kBulletTemplate, "template", R"({"name": "Logic", "children": [{"name": "main"}]})");
    extraObservers["bullets"] = [this](const GameEntity&) { return std::to_string(BulletEntities()); };
    // `EffectsOf` insists on the component, so any actor passed to `Observe` in these tests needs
    // skill effects, which `NewActor` adds.
    extraObservers["filters"] = [](const GameEntity& actor) {
        return std::to_string(EffectsOf(actor).TargetFilters().size());
    };
}

std::string SkillNodeTest::Node(const std::string& name, const std::string& record, BulletAttribute bullet) {
    // The IDs are written out in the text and have to match `kSkill` and `kBullet`. A `record` of
    // `"a": 1` gives `{"skillId": 550001, "bulletId": 201, "a": 1}`.
    return R"({"class": ")" + name + R"(", "attribute": {"skillId": 550001)" +
           (bullet == WithBullet ? R"(, "bulletId": 201)" : "") + (record.empty() ? "" : ", ") + record + "}}";
}

int32_t SkillNodeTest::DefineSkill(const std::string& nodes, const std::string& compositeFields) {
    // No comma is added after `compositeFields`, so a text that isn't empty must end with one.
    return Define(R"({"class": "PassiveRepeatedRegistNode", "skillId": 550001, )" + compositeFields +
                  R"("children": [)" + nodes + "]}");
}

// The first element is level 1. The constructor's level, for example, becomes the text
// "1|100|1|0".
void SkillNodeTest::SetBulletLevels(const std::vector<BulletLevel>& levels) {
    constexpr int kExplosiveRadius = 0;
    std::vector<std::string> texts;
    for (const BulletLevel& level : levels)
        texts.push_back(Format("{0}|{1}|{2}|{3}", level.searchRadius, level.interval, level.bullets, kExplosiveRadius));
    SetLevels(texts);
}

void SkillNodeTest::SetVolleyLevels(const std::vector<VolleyLevel>& levels) {
    std::vector<std::string> texts;
    for (const VolleyLevel& level : levels)
        texts.push_back(Format("{0}|{1}|{2}", level.interval, level.volleys, level.bulletsPerVolley));
    SetLevels(texts);
}

void SkillNodeTest::EnterCave() {
    // The table must be complete here: the battle is entered right afterwards.
    AddTable(buffRows);
    Enter();
    SetGameModelId(EGameModeType_PVE);
    auto& meshes = SceneObject::Create("Meshes").AddComponent<MeshCombiner>();
    meshes.Combine();
    GetSceneComponent<SceneComponent>()->m_kMCSRootComp = &meshes;
    player = &NewActor(1, ActorKind::Local);
}

GameEntity& SkillNodeTest::NewActor(int32_t index, ActorKind who) {
    GameEntity& actor = AddFighter(index, who);
    actor.AddComponent<ActorLocalSkillEffectComponent>();
    actor.AddComponent<RenderTransformComponent>()->SetTransform(kModel);
    actor.renderTransformComponent()->SetPosition({});
    for (const EPropertyType upgrade : {PROPERTY_DATA_TYPE_PVE_ADD_BUFF_TIME, PROPERTY_DATA_TYPE_PVE_ADD_BUFF_RANGE,
                                        PROPERTY_DATA_TYPE_PVE_MINUS_CD_TIME, PROPERTY_DATA_TYPE_PVE_Bullet_Speed}) {
        // Upgrades are in ten-thousandths, so 10'000 is a factor of 1.
        actor.actorDataComponent()->UpdateNowProperty(upgrade, 10'000);
    }
    return actor;
}

GameEntity& SkillNodeTest::AddElite(int32_t index, const Vector3& position) {
    GameEntity& elite = NewActor(index, ActorKind::Remote);
    // The actor was built as a player, so its tag is exchanged for that of a monster. With both it
    // would be found as either.
    elite.RemoveComponent<TagRoleTypeComponent>();
    elite.AddComponent(IndexOf<TagMonsterTypeComponent>);
    elite.actorDataComponent()->actorType = EActorType_Elite;
    elite.transformComponent()->SetPosition(position);
    elite.transformComponent()->agentJobData = {.Radius = 0.5f, .Height = 1};
    return elite;
}

void SkillNodeTest::SetSkillLevel(int32_t level) {
    // The buff is updated first, so listeners already find the new level on the player.
    // `SkillLevelNode` takes the level from the event and ignores it unless the ID and the actor's
    // index match. That index is the 1 from `EnterCave`.
    player->buffComponent()->AddBuff(kSkill, -1, 1, level);
    RaiseEvent(Quilory_ECS_GamePlay_OnBuffLevelChange, [&](EvtParam& param) {
        param.iParam = kSkill;
        param.iParam2 = level;
        param.iParam3 = 1;
    });
}

ActorLocalSkillEffectComponent& SkillNodeTest::EffectsOf(const GameEntity& actor) {
    return need(actor.actorLocalSkillEffectComponent(), "skill effects");
}

std::vector<const PVE2BulletRenderData*> SkillNodeTest::Bullets() const {
    std::vector<const PVE2BulletRenderData*> bullets;
    if (const PVE2BulletContainer* container = EffectsOf(*player).Bullets(kSkill)) {
        // The pointers lead into the container's map, so they must not be used once a bullet has
        // been removed from it. Without a container the list stays empty.
        for (const auto& [key, bullet] : container->GetBulletMap()) bullets.push_back(&bullet);
    }
    return bullets;
}

size_t SkillNodeTest::BulletEntities() const {
    return ActiveEntities<BulletDamagedRecordComponent>().size();
}

std::vector<int32_t> SkillNodeTest::TargetsHitDuring(int steps) {
    // The last step is left to `TakeHits`: for 30 steps, 29 are run here. A target that is hit
    // twice is listed twice.
    Step(steps - 1);
    std::vector<int32_t> targets;
    for (const DamageData& hit : TakeHits()) targets.push_back(hit.desIndex);
    return targets;
}

}  // namespace Quillory
