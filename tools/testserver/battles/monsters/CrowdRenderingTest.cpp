#include "battle/ActorHelpers.h"
#include "battle/effects/QualityLevelManager.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "core/managers/Manager.h"
#include "engine/application/Screen.h"
#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Camera.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

class CrowdRenderingTest : public MonsterBattleTest {
protected:
    /// Moves the camera to its farthest position, which it uses for swarms.
    static void MoveCameraAway() {
        Camera::Main()->GetTransform().SetPositionAndRotation({0.8f, 5, -12.2f}, Quaternion::Euler(28, 0, 0));
        if (auto* rig = Camera::Main()->GetComponent<CameraHelper>())
            std::tie(rig->cameraDist, rig->cameraAngle) = std::pair(7, 28);
    }
    /// Surrounds the player with monsters, evenly spread over a disc. They are created over several frames, so that
    /// they don't all walk in step.
    void SpawnSwarm(int count) {
        for (int i = 0; i < count; ++i) {
            SpawnMonster(PositionOf(LocalPlayer()) +
                         Quaternion::Euler(0, 137.5f * i, 0) * Vector3::Forward() * (0.5f * std::sqrt(i + 9.0f)));
            if (i % 10 == 0) RunFrames(1);
        }
    }
    static size_t CountTriangles(const std::vector<PlannedDraw>& draws) {
        size_t triangles = 0;
        for (const PlannedDraw& draw : draws) triangles += draw.range.count / 3 * draw.instanceCount;
        return triangles;
    }
};

TEST_F(CrowdRenderingTest, ThreeHundredMonstersStayWithinLimitsOfFrame) {
    Screen::SetSize(1280, 720);
    StartGame();
    Manager::Get<QualityLevelManager>()->SetQuality(/*level=*/2, /*fpsIndex=*/1, /*shadow=*/1, /*pp=*/1, /*ssao=*/0,
                                                    /*fsr=*/0);
    ASSERT_TRUE(EnterEmptyCave());
    MoveCameraAway();
    SpawnSwarm(300);

    // docs/models.md explains the limit for triangles. Measure it soon after the monsters have appeared, and twice
    // while they are gathering around the player.
    constexpr size_t kMinTriangles = 40'000, kMaxTriangles = 130'000, kMaxDraws = 150;
    FrameBuilder frames;
    for (const float wait : {0.3f, 1.5f, 1.5f}) {
        Play(wait);
        // The first frame also draws the scenery's shadows, which are then cached.
        frames.Frame();
        const std::vector<PlannedDraw>& draws = frames.Frame().draws;
        EXPECT_LT(CountTriangles(draws), kMaxTriangles);
        EXPECT_GT(CountTriangles(draws), kMinTriangles) << "most of the monsters should be visible";
        EXPECT_LT(draws.size(), kMaxDraws);
    }
}

}  // namespace Quillory
