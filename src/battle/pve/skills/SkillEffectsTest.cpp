#include "actions/nodes/testing/SkillNodeTest.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/HitJobs.h"
#include "battle/pve/skills/PVE2LocalBuffParamUtils.h"
#include "battle/pve/skills/ReboundJobs.h"
#include "battle/pve/skills/SideOverlaps.h"
#include "battle/pve/skills/SkillEffectPass.h"
#include "engine/math/Random.h"
#include "engine/render/DebugDraw.h"
#include "engine/testing/Allocations.h"

namespace Quillory {

namespace {

using namespace PbProtocol;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using SkillEffectsTest = SkillNodeTest;

/// Fills the jobs with 300 targets and the 128 bullets of a skill, all at random positions in a square with this side
/// length. The result is always the same.
void FillAtRandom(HitJobs& jobs, float side) {
    RandomSequence random;
    const auto somewhere = [&] { return Vector3{random.Range(0.0f, side), random.Value(), random.Range(0.0f, side)}; };
    jobs.Clear();
    for (int i = 0; i < 300; ++i) {
        jobs.Positions.push_back(somewhere());
        jobs.Agents.push_back({.Radius = random.Range(0.2f, 0.6f), .Height = 0.5f});
    }
    auto& bullets = jobs.AddSkill(7).bullets;
    for (uint32_t i = 0; i < 128; ++i) {
        bullets.push_back({0.2f, 0.5f, somewhere(), static_cast<BulletState>(i % 4), 1000 + i,
                           static_cast<PVEBulletType>(i % 9), random.Range(1.0f, 2.0f)});
    }
    jobs.filters.push_back({.eCheckType = PVESkillCheckType::BulletDamageCheck, .skillId = 7});
    jobs.filters.push_back({.eCheckType = PVESkillCheckType::BulletCollisionCheck, .skillId = 7});
}

/// Compares each target with each bullet, to find the hits in the simplest way. Returns at most `kMaxHits`.
std::vector<SkillHit> HitsByAllPairs(const HitJobs& jobs) {
    const auto gap = [&](size_t target, const PVE2BulletJobData& bullet) {
        return Distance(jobs.Positions[target] + Vector3{0, 0.5f, 0}, bullet.pos) - jobs.Agents[target].Radius;
    };
    std::vector<SkillHit> hits;
    for (size_t target = 0; target < jobs.Positions.size(); ++target) {
        for (const PVE2BulletJobData& bullet : jobs.Skills()[0].bullets) {
            bool live = bullet.state == BulletState::Exploded ||
                        (bullet.bulletType != PVEBulletType::Normal && bullet.bulletType != PVEBulletType::Spike);
            for (size_t any = 0; !live && any < jobs.Positions.size(); ++any)
                live = bullet.state == BulletState::Flying && gap(any, bullet) < bullet.radius;
            if (live && gap(target, bullet) <= bullet.explosive_radius * bullet.scale &&
                hits.size() < HitJobs::kMaxHits)
                hits.push_back({static_cast<int32_t>(target), bullet.idx});
        }
    }
    return hits;
}

TEST_F(SkillEffectsTest, JobsMatchBruteForceWithAnyThreadsAndBatches) {
    HitJobs jobs;
    // In a small square, there are more hits than the jobs return.
    for (const auto& [side, reachesLimit] : {std::pair{30.0f, false}, {5.0f, true}}) {
        FillAtRandom(jobs, side);
        const auto expected = HitsByAllPairs(jobs);
        EXPECT_GT(expected.size(), 50);
        EXPECT_EQ(expected.size() == HitJobs::kMaxHits, reachesLimit);
        for (const auto& [threads, batch] : {std::pair{false, 0}, {true, 1}, {true, 37}}) {
            Jobs::UseThreads(threads);
            FillAtRandom(jobs, side);
            jobs.Schedule(batch);
            jobs.Complete();
            EXPECT_TRUE(std::ranges::equal(jobs.HitsOf(0), expected)) << side << " " << batch;
        }
    }
}

TEST_F(SkillEffectsTest, RepeatedPassDoesNotAllocate) {
    EnterCave();
    auto& effects = EffectsOf(*player);
    // These hit tests find the enemies that bullets touch, and those near explosions.
    effects.AddBulletFilter(kSkill);
    effects.AddBulletExplodedAOEFilter(kSkill, kBullet);
    // Each bullet touches one enemy.
    constexpr int kEnemies = 20;
    for (int i = 0; i < kEnemies; ++i) {
        const float x = 2.0f * static_cast<float>(i);
        AddElite(2 + i, {x, 0, 5});
        effects.CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {x, 1, 4.1f}, .targetPos = {x, 1, -9}},
                             {PVEBulletType::Penetrate});
    }
    SkillEffectPass pass;
    const auto run = [&] {
        pass.Begin(*player);
        pass.Finish();
        pass.Release();
    };
    // The first pass allocates the memory that all later ones use.
    run();
    EXPECT_EQ(AllocationsOf(run), 0);
    EXPECT_THAT(TakeHits(), SizeIs(kEnemies)) << "a bullet should hurt the same enemy only once";
}

TEST_F(SkillEffectsTest, ChangesDuringJobsAreKept) {
    EnterCave();
    auto& effects = EffectsOf(*player);
    effects.AddBulletExplodedAOEFilter(kSkill, kBullet);
    AddElite(2, {0, 0, 5});
    GameEntity& leaving = AddElite(3, {9, 0, 0});
    // A bullet at enemy 2, and an explosion at enemy 3.
    const uint32_t late = effects.CreateParticleBullet(kSkill, {0, 1, 5}, Row());
    effects.AddSkillExplodedAOEFilter(kSkill, kBullet, {9, 0, 0});

    // While the jobs for the two hit tests (filters) are running, the bullet explodes, enemy 3 is destroyed, and
    // another enemy and some filters are added.
    SkillEffectPass pass;
    pass.Begin(*player);
    effects.Bullets(kSkill)->OnParticleBulletExploded(late);
    leaving.Destroy();
    AddElite(4, {20, 0, 0});
    const auto addFilter = [&](float radius) {
        return effects.AddPlayerAOEFilter(radius, /*damageInterval=*/0, kSkill, /*actionId=*/0, /*gfxPath=*/"");
    };
    effects.RemoveTargetFilterByKey(addFilter(50));
    const int32_t kept = addFilter(50);
    effects.UpdatePlayerAOEFilter(kept, /*radius=*/1, /*damageIntervel=*/0, /*damgeTime=*/0);
    EXPECT_THAT(effects.TargetFilters(), SizeIs(2)) << "new filters should wait until the jobs have ended";
    pass.Finish();
    pass.Release();
    EXPECT_THAT(TargetsHitDuring(3), ElementsAre(2)) << "the bullet's explosion should hurt its target";
    EXPECT_THAT(Bullets(), IsEmpty());
    EXPECT_EQ(effects.TargetFilters().back().key, kept);

    // Even the player may be destroyed in the meantime.
    pass.Begin(*player);
    player->Destroy();
    pass.Finish();
    EXPECT_THAT(TakeWarnings(), testing::Contains("Entity Invalid ,Skip UpdateSkillEffectJob 1"));
}

TEST_F(SkillEffectsTest, ListedEnemyBulletsAreDestroyedAndUpgradesOnlyAffectPlayer) {
    EnterCave();
    // A shield that doesn't move, and destroys the bullets `kBullet` of enemies, but not those of the type `other`.
    BulletInfosData shield = Row(), other = Row();
    shield.tblId = 202;
    shield.bullet_speed = 0;
    shield.damage_inner_radius = 1.5f;
    shield.withstand_ids.Make().values = {kBullet};
    other.tblId = 203;
    // Bullets fly 1 m per step. An upgrade changes the speed of the player's bullets to a fifth, in ten-thousandths.
    player->actorDataComponent()->UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_Bullet_Speed, 10'000 / 5);
    auto &own = EffectsOf(*player), &hostile = EffectsOf(AddElite(2, {0, 0, 30}));
    // Each actor's bullets have the numbers 0 and 1. The shield is the player's bullet 0.
    own.CreateBullet(kSkill, {.row = shield, .ownIndex = 1, .srcPos = {0, 1, 5}, .targetPos = {0, 1, 9}},
                     {PVEBulletType::Penetrate});
    own.CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {0, 1, 4}, .targetPos = {0, 1, 40}},
                     {PVEBulletType::Penetrate});
    for (const BulletInfosData* row : {&Row(), &other}) {
        hostile.CreateBullet(kSkill, {.row = *row, .ownIndex = 2, .srcPos = {0, 1, 10}, .targetPos = {0, 1, -30}},
                             {PVEBulletType::Penetrate});
    }
    Step(10);
    hostile.CleanUpBulletListAll();
    ASSERT_THAT(hostile.Bullets(kSkill)->GetBulletMap(), SizeIs(1)) << "the shield should have destroyed bullet 0";
    EXPECT_NEAR(hostile.Bullets(kSkill)->GetBulletMap().at(1).Position().z, 10 - 10, 0.01);
    EXPECT_EQ(Bullets().at(1)->state, BulletState::Flying);
    EXPECT_NEAR(Bullets().at(1)->Position().z, 4 + 0.2 * 10, 0.01);
    own.ClearBulletList(kSkill);
    hostile.ClearBulletList(kSkill);
}

TEST_F(SkillEffectsTest, BulletsReboundOffWallsAndCircle) {
    EnterCave();
    AddWall(3);
    const float half = std::sqrt(0.5f);
    ReboundJobs jobs;
    const PVE2ReboundBulletJobData bullets[] = {{.pos = {0, 1, 0}, .forward = {half, 0, half}, .maxDis = 8},
                                                {.pos = {3, 1, 3}, .forward = {0, 0, -1}, .maxDis = 5},
                                                {.pos = {0, 1, -2}, .forward = {0, 0, -1}, .maxDis = 5}};
    const auto expect = [](const BulletLeg& leg, const Vector3& target, const Vector3& next) {
        EXPECT_LT(Distance(leg.targetPos, target) + Distance(leg.nextFwd, next), 0.01) << target.x << " " << target.z;
    };
    const auto legs = jobs.Rebound(bullets, /*centre=*/{});
    // Bullets that rebound stay in the circle with the radius `maxDis` around the centre. The first bullet hits the
    // wall at z = 3, and the second one the circle, which reflects it. The third one flies exactly away from the
    // centre. Such a bullet flies backwards by the diameter, and then returns.
    expect(legs[0], {3, 1, 3}, {half, 0, -half});
    expect(legs[1], {3, 1, -4}, {-0.96f, 0, 0.28f});
    expect(legs[2], {0, 1, 8}, {0, 0, -1});

    // Bullets that bounce have no circle. The first bullet bounces off the wall at z = 3, and flies to the surface of
    // the new wall, which is 1 m thick. The second one hits nothing, so it has no target, and continues horizontally.
    AddWall(-3);
    const PVE2ReboundBulletJobData hopping[] = {{.pos = {0, 1, 2}, .forward = {0, 0, 1}, .maxDis = 6},
                                                {.pos = {20, 5, 0}, .forward = {0.6f, 0.8f, 0}, .maxDis = 2}};
    const auto hops = jobs.Bounce(hopping);
    expect(hops[0], {0, 1, -2}, {0, 0, -1});
    expect(hops[1], {}, {1, 0, 0});

    EffectsOf(*player).AddBulletBounceFilter(kSkill, kBullet);
    EffectsOf(*player).CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {9, 1, 0}, .targetPos = {9, 1, 2}},
                                    {.bulletType = PVEBulletType::Rebound, .nextFwd = {1, 0, 0}, .maxDis = 5});
    Step(5);
    EXPECT_EQ(Bullets().at(0)->Position(), (Vector3{9, 1, 2}))
        << "without a rebound filter, the bullet should stay at the end of its leg";
}

TEST_F(SkillEffectsTest, OverlapJobFillsOnlyKnownListsAndBoxesAreDrawn) {
    // Both probes overlap the box, but there is only a list for the first one.
    constexpr int32_t kBox = 5, kKnown = 1, kUnknown = 2;
    BoxOctree tree;
    tree.Insert(Bounds{.center = {2, 0, 0}, .extents = Vector3::One()}, kBox);
    const Bounds atOrigin{.center = {}, .extents = Vector3::One()};
    const OverlapProbe probes[] = {{.posBound = atOrigin, .id = kKnown}, {.posBound = atOrigin, .id = kUnknown}};
    std::map<int32_t, std::vector<int32_t>> found{{kKnown, {}}};
    for (const size_t i : {0, 1}) BulletWithstandCheckJob{probes, tree, found}.Execute(i);
    EXPECT_THAT(found, ElementsAre(testing::Pair(kKnown, ElementsAre(kBox))));

    constexpr size_t kEdgesPerBox = 12;
    SideOverlaps::_drawDebugCube(atOrigin, Color::White());
    SideOverlaps::_drawDebugCube(SceneObject::Create("Box").GetTransform(), Vector3::One(), Color::White());
    EXPECT_THAT(DebugDraw::Lines(), SizeIs(2 * kEdgesPerBox));
}

TEST_F(SkillEffectsTest, LevelsAreReadOnceAndMalformedOnesThrow) {
    // Each level starts with a radius and an interval. Empty fields are skipped, and further fields are ignored. The
    // third level lacks the interval.
    SetLevels({"3.5||2|7|1", "4|1.5", "4"});
    EnterCave();
    std::vector<BuffParams> levels;
    EXPECT_THROW(PVE2LocalBuffParamUtils::InitBuffParamsList(kSkill, levels), Error);
    // The list now contains the first two levels, so it isn't read again.
    PVE2LocalBuffParamUtils::InitBuffParamsList(kSkill, levels);
    ASSERT_THAT(levels, SizeIs(2));
    EXPECT_EQ(levels[0].radius, 3.5f);
    EXPECT_EQ(levels[0].interval, 2);

    // For main weapons, a level must start with the ID of a skin, which is an integer.
    std::vector<BuffParamsMainWeapon> skins;
    EXPECT_THROW(PVE2LocalBuffParamUtils::InitMainWeaponEvolutionBuffParamsList(kSkill, skins), Error);
}

}  // namespace

}  // namespace Quillory
