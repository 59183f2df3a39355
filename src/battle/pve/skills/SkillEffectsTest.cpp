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

/// The jobs that find the enemies hit by a skill. While they are running, the game goes on.
class SkillEffectJobsTest : public SkillEffectsTest {
protected:
    void SetUp() override {
        SkillEffectsTest::SetUp();
        EnterCave();
        effects = &EffectsOf(*player);
    }
    void FinishJobs() {
        pass.Finish();
        pass.Release();
    }
    int32_t AddFilter(float radius) {
        return effects->AddPlayerAOEFilter(radius, /*damageInterval=*/0, kSkill, /*actionId=*/0, /*gfxPath=*/"");
    }

    std::remove_reference_t<decltype(EffectsOf(*player))>* effects = nullptr;
    SkillEffectPass pass;
};

TEST_F(SkillEffectJobsTest, ExplosionDuringJobsHurtsRemainingTargets) {
    effects->AddBulletExplodedAOEFilter(kSkill, kBullet);
    AddElite(2, {0, 0, 5});
    GameEntity& leaving = AddElite(3, {9, 0, 0});
    // A bullet at enemy 2, and an explosion at enemy 3.
    const uint32_t bullet = effects->CreateParticleBullet(kSkill, {0, 1, 5}, Row());
    effects->AddSkillExplodedAOEFilter(kSkill, kBullet, {9, 0, 0});

    pass.Begin(*player);
    effects->Bullets(kSkill)->OnParticleBulletExploded(bullet);
    leaving.Destroy();
    AddElite(4, {20, 0, 0});
    FinishJobs();
    EXPECT_THAT(TargetsHitDuring(3), ElementsAre(2));
    EXPECT_THAT(Bullets(), IsEmpty());
}

TEST_F(SkillEffectJobsTest, FiltersAddedDuringJobsStartAfterwards) {
    AddFilter(50);
    pass.Begin(*player);
    effects->RemoveTargetFilterByKey(AddFilter(50));
    const int32_t kept = AddFilter(50);
    effects->UpdatePlayerAOEFilter(kept, /*radius=*/1, /*damageIntervel=*/0, /*damgeTime=*/0);
    EXPECT_THAT(effects->TargetFilters(), SizeIs(1)) << "new filters should wait until the jobs have ended";
    FinishJobs();
    Step();
    EXPECT_THAT(effects->TargetFilters(), SizeIs(2)) << "the removed filter should not be added";
    EXPECT_EQ(effects->TargetFilters().back().key, kept);
}

TEST_F(SkillEffectJobsTest, PlayerMayBeDestroyedDuringJobs) {
    pass.Begin(*player);
    player->Destroy();
    pass.Finish();
    EXPECT_THAT(TakeWarnings(), testing::Contains("Entity Invalid ,Skip UpdateSkillEffectJob 1"));
}

TEST_F(SkillEffectsTest, ShieldDestroysListedBulletsOfEnemies) {
    EnterCave();
    // A shield that doesn't move, and destroys the bullets `kBullet` of enemies, but not those of the type `other`.
    BulletInfosData shield = Row(), other = Row();
    shield.tblId = 202;
    shield.bullet_speed = 0;
    shield.damage_inner_radius = 1.5f;
    shield.withstand_ids.Make().values = {kBullet};
    other.tblId = 203;
    auto &own = EffectsOf(*player), &hostile = EffectsOf(AddElite(2, {0, 0, 30}));
    own.CreateBullet(kSkill, {.row = shield, .ownIndex = 1, .srcPos = {0, 1, 5}, .targetPos = {0, 1, 9}},
                     {PVEBulletType::Penetrate});
    // The player's own bullet 1 flies past the shield.
    own.CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {0, 1, 4}, .targetPos = {0, 1, 40}},
                     {PVEBulletType::Penetrate});
    // The enemy's bullets 0 and 1.
    for (const BulletInfosData* row : {&Row(), &other}) {
        hostile.CreateBullet(kSkill, {.row = *row, .ownIndex = 2, .srcPos = {0, 1, 10}, .targetPos = {0, 1, -30}},
                             {PVEBulletType::Penetrate});
    }
    Step(10);
    hostile.CleanUpBulletListAll();
    EXPECT_THAT(hostile.Bullets(kSkill)->GetBulletMap(), ElementsAre(testing::Key(1)));
    EXPECT_EQ(Bullets().at(1)->state, BulletState::Flying);
    own.ClearBulletList(kSkill);
    hostile.ClearBulletList(kSkill);
}

TEST_F(SkillEffectsTest, SpeedUpgradeOnlyAffectsPlayersBullets) {
    EnterCave();
    // The upgrade changes the speed to a fifth, in ten-thousandths. Without it, bullets fly 1 m per step.
    player->actorDataComponent()->UpdateNowProperty(PROPERTY_DATA_TYPE_PVE_Bullet_Speed, 10'000 / 5);
    auto &own = EffectsOf(*player), &hostile = EffectsOf(AddElite(2, {0, 0, 30}));
    own.CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {0, 1, 4}, .targetPos = {0, 1, 40}},
                     {PVEBulletType::Penetrate});
    hostile.CreateBullet(kSkill, {.row = Row(), .ownIndex = 2, .srcPos = {0, 1, 10}, .targetPos = {0, 1, -30}},
                         {PVEBulletType::Penetrate});
    Step(10);
    EXPECT_EQ(Bullets().at(0)->state, BulletState::Flying);
    EXPECT_NEAR(Bullets().at(0)->Position().z, 4 + 0.2 * 10, 0.01);
    EXPECT_NEAR(hostile.Bullets(kSkill)->GetBulletMap().at(0).Position().z, 10 - 10, 0.01);
    own.ClearBulletList(kSkill);
    hostile.ClearBulletList(kSkill);
}

/// Bullets fly from one obstacle to the next. There is a wall at z = 3.
class ReboundTest : public SkillEffectsTest {
protected:
    void SetUp() override {
        SkillEffectsTest::SetUp();
        EnterCave();
        AddWall(3);
    }
    static void ExpectLeg(const BulletLeg& leg, const Vector3& target, const Vector3& nextDirection) {
        EXPECT_LT(Distance(leg.targetPos, target), 0.01);
        EXPECT_LT(Distance(leg.nextFwd, nextDirection), 0.01);
    }

    ReboundJobs jobs;
};

TEST_F(ReboundTest, BulletsReboundOffWallsAndCircle) {
    const float half = std::sqrt(0.5f);
    // Bullets that rebound stay in the circle with the radius `maxDis` around the centre.
    const PVE2ReboundBulletJobData atWall{.pos = {0, 1, 0}, .forward = {half, 0, half}, .maxDis = 8};
    const PVE2ReboundBulletJobData atCircle{.pos = {3, 1, 3}, .forward = {0, 0, -1}, .maxDis = 5};
    const PVE2ReboundBulletJobData awayFromCentre{.pos = {0, 1, -2}, .forward = {0, 0, -1}, .maxDis = 5};
    const auto legs = jobs.Rebound(std::array{atWall, atCircle, awayFromCentre}, /*centre=*/{});
    ExpectLeg(legs[0], {3, 1, 3}, {half, 0, -half});
    ExpectLeg(legs[1], {3, 1, -4}, {-0.96f, 0, 0.28f});
    // A bullet that flies exactly away from the centre flies backwards by the diameter, and then returns.
    ExpectLeg(legs[2], {0, 1, 8}, {0, 0, -1});
}

TEST_F(ReboundTest, BulletsBounceFromWallToWall) {
    AddWall(-3);
    const PVE2ReboundBulletJobData betweenWalls{.pos = {0, 1, 2}, .forward = {0, 0, 1}, .maxDis = 6};
    const PVE2ReboundBulletJobData intoTheAir{.pos = {20, 5, 0}, .forward = {0.6f, 0.8f, 0}, .maxDis = 2};
    const auto legs = jobs.Bounce(std::array{betweenWalls, intoTheAir});
    // The first bullet bounces off the wall at z = 3, and flies to the surface of the other wall, which is 1 m thick.
    ExpectLeg(legs[0], {0, 1, -2}, {0, 0, -1});
    // The second one hits nothing, so it has no target, and continues horizontally.
    ExpectLeg(legs[1], {}, {1, 0, 0});
}

TEST_F(ReboundTest, BulletStaysAtEndOfLegWithoutReboundFilter) {
    EffectsOf(*player).AddBulletBounceFilter(kSkill, kBullet);
    EffectsOf(*player).CreateBullet(kSkill, {.row = Row(), .ownIndex = 1, .srcPos = {9, 1, 0}, .targetPos = {9, 1, 2}},
                                    {.bulletType = PVEBulletType::Rebound, .nextFwd = {1, 0, 0}, .maxDis = 5});
    Step(5);
    EXPECT_EQ(Bullets().at(0)->Position(), (Vector3{9, 1, 2}));
}

TEST_F(SkillEffectsTest, OverlapJobFillsOnlyKnownLists) {
    // Both probes overlap the box, but there is only a list for the first one.
    constexpr int32_t kBox = 5, kKnown = 1, kUnknown = 2;
    BoxOctree tree;
    tree.Insert(Bounds{.center = {2, 0, 0}, .extents = Vector3::One()}, kBox);
    const Bounds atOrigin{.center = {}, .extents = Vector3::One()};
    const OverlapProbe probes[] = {{.posBound = atOrigin, .id = kKnown}, {.posBound = atOrigin, .id = kUnknown}};
    std::map<int32_t, std::vector<int32_t>> found{{kKnown, {}}};
    for (const size_t i : {0, 1}) BulletWithstandCheckJob{probes, tree, found}.Execute(i);
    EXPECT_THAT(found, ElementsAre(testing::Pair(kKnown, ElementsAre(kBox))));
}

TEST_F(SkillEffectsTest, DevelopersCanSeeBoxes) {
    constexpr size_t kEdgesPerBox = 12;
    SideOverlaps::_drawDebugCube({.center = {}, .extents = Vector3::One()}, Color::White());
    SideOverlaps::_drawDebugCube(SceneObject::Create("Box").GetTransform(), Vector3::One(), Color::White());
    EXPECT_THAT(DebugDraw::Lines(), SizeIs(2 * kEdgesPerBox));
}

TEST_F(SkillEffectsTest, LevelsAreReadOnceUntilFirstMalformedOne) {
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
}

TEST_F(SkillEffectsTest, LevelOfMainWeaponNeedsSkin) {
    // A level must start with the ID of a skin, which is an integer.
    SetLevels({"3.5||2|7|1"});
    EnterCave();
    std::vector<BuffParamsMainWeapon> skins;
    EXPECT_THROW(PVE2LocalBuffParamUtils::InitMainWeaponEvolutionBuffParamsList(kSkill, skins), Error);
}

}  // namespace

}  // namespace Quillory
