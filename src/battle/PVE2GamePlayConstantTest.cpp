/*
 * Checks how the tuning values are filled from tables, how the quality level selects the material
 * of dead monsters, and where the ragdoll counter, the damage grades and the version parser have
 * their limits. The test that supplies tables adds them before it starts the managers and reads
 * the values.
 */
#include "battle/PVE2GamePlayConstant.h"

#include "battle/testing/BattleTest.h"
#include "core/managers/GlobalConst.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

using PVE2GamePlayConstantTest = BattleTest;
using Pve = PVE2GamePlayConstant;

TEST_F(PVE2GamePlayConstantTest, ReadsValuesFromTables) {
    AddTable(PbProtocol::GameConfig{
        .infos = {{.tblId = 1, .name = "pve_run_distance", .valueInt = 1250},
                  {.tblId = 2, .name = "pve_ragdoll_max_count", .valueStr = "2|3|x|5"},
                  {.tblId = 3, .name = "pve_damagenum_color_list", .valueStr = "FF0000|00FF00"}}});
    AddTable(
        PbProtocol::PVE2GameConfig{.infos = {{.tblId = 1, .name = "monster_punch_back_time_ms", .valueInt = 250}}});
    StartManagers();
    Pve::InitFromGameConfig();
    // Distances are stored in hundredths, and times in milliseconds.
    EXPECT_EQ(Pve::Get().RUN_DISTANCE, 12.5f);
    EXPECT_EQ(Pve::Get().MonsterPunchBackTime, 0.25f);
    EXPECT_EQ(Pve::Get().ATK_DISTANCE, 2) << "should keep the default, because the table has no such row";
    EXPECT_EQ(Pve::Get().DamageNumColors.size(), 2u);
    // One unreadable entry discards the whole list, so the valid 2, 3 and 5 aren't used either.
    EXPECT_EQ(Pve::Get().MaxActiveRagdoll, (std::array{1, 1, 1, 1}))
        << "should keep the defaults, because the list is malformed";
}

TEST_F(PVE2GamePlayConstantTest, QualityDeterminesHowMonstersAreAnimated) {
    StartManagers();
    // A shader animates the monsters, or their meshes are changed. Each way needs its own material.
    Runtime::State<GlobalConst>().CurQuality = QualityEnum::HIGH;
    Pve::InitFromGameConfig();
    EXPECT_EQ(Pve::GetDeadMaterial(), Pve::Get().DeadMaterialShaderAnimator);
    Runtime::State<GlobalConst>().CurQuality = QualityEnum::ULTRA;
    // Initialising again must switch the material, as happens when the next battle starts at
    // another quality level.
    Pve::InitFromGameConfig();
    EXPECT_EQ(Pve::GetDeadMaterial(), Pve::Get().DeadMaterialMeshAnimator);
}

TEST_F(PVE2GamePlayConstantTest, LimitsRagdollsAndGradesDamage) {
    // Returning a token while none is reserved must not take the counter below 0. Otherwise, the
    // loop would count 12 tokens.
    Pve::ReturnRagdollToken();
    int tokens = 0;
    while (Pve::GetRagdollActiveToken()) ++tokens;
    EXPECT_EQ(tokens, 11) << "should allow one more than `MaxActivePuppet`";
    // Damage is graded relative to the base attack of 100: 99 is still grade 1, and grade 4 starts
    // at exactly three times the base.
    for (const auto& [damage, level] : {std::pair(99, 1), {100, 2}, {299, 3}, {300, 4}})
        EXPECT_EQ(Pve::GetDamageTextColor(100, damage), level);
    EXPECT_EQ(Pve::GetMajorGraphicsVersion("3 build 7"), 3);
    EXPECT_EQ(Pve::GetMajorGraphicsVersion("OpenGL 3"), 0);
}

}  // namespace Quillory
