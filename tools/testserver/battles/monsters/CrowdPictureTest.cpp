#include "engine/application/Screen.h"
#include "engine/device/gl/GlDevice.h"
#include "engine/device/gl/Painter.h"
#include "engine/device/window/DesktopWindow.h"
#include "engine/drawing/FrameBuilder.h"
#include "engine/render/Camera.h"
#include "testserver/testing/MonsterBattleTest.h"

namespace Quillory {

using CrowdPictureTest = MonsterBattleTest;

TEST_F(CrowdPictureTest, ThreeHundredMonstersFitIntoAFramesTriangles) {
    DesktopWindow window(DesktopWindow::Kind::Unseen, {16, 16});  //TMP
    GlDevice device;  //TMP
    Painter painter(device);  //TMP
    painter.resting = true;  //TMP
    Screen::SetSize(1280, 720);
    ASSERT_TRUE(EnterEmptyCave());
    PlacePlayer({0, 0, -18});
    SpawnCrowd(300);
    FrameBuilder frames;
    for (int second = 1; second <= 6; ++second) {
        Play(1);
        // The first plan also has the shadows of the scenery, which are kept.
        frames.Frame();
        size_t triangles = 0;
        for (const PlannedDraw& draw : frames.Frame().draws) triangles += draw.range.count / 3;
        printf("triangles %zu\n", triangles); painter.SaveScreenshot(Format("/tmp/crowd/p{0}.png", second));  //TMP
        EXPECT_LT(triangles, 130'000u) << second;
        EXPECT_GT(triangles, 30'000u) << second;
    }
    ADD_FAILURE();  //TMP
}

}  // namespace Quillory
