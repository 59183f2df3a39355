#include "render/paint/SplatManager.h"

#include "engine/application/Screen.h"
#include "engine/device/testing/RenderingTest.h"
#include "engine/device/testing/SampleShaders.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/render/Graphics.h"
#include "engine/ui/testing/UIDriver.h"
#include "protocol/messages/Enums.h"
#include "render/paint/SplatDataPool.h"
#include "render/paint/SplatMouseClick.h"
#include "render/paint/SplatObject.h"
#include "render/paint/SplatParticlePainter.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::Each;
using ::testing::ElementsAre;

/// A floor of 10 x 10 metres, seen from above, with a bridge 3 metres above it. The cells of the ink grid are half a
/// metre wide.
class SplatManagerTest : public RenderingTest {
protected:
    void SetUp() override {
        AssetPaths::Put("Grid", std::make_shared<LogicInkGrid>(
                                    LogicInkGrid{.CELL_SIZE = 0.5f,
                                                 .SceneXZBound = {21, 21},
                                                 .SceneMin = {-5, 0, -5},
                                                 .floors = {{{-6, -6, 12, 12}, 0}, {{-1, -6, 2, 12}, 3}}}));
        AssetPaths::Put("Sheet", Texture::White());
    }

    static SplatManager& AddSplatManager() {
        return *Make(R"({"SplatManager": {"logicGridMap": "Grid", "splatTexture": "Sheet"}})")
                    .GetComponent<SplatManager>();
    }
    /// Returns the number of cells of the floor, not of the bridge, that are in this state.
    static int CountFloorCells(EInkCellState state) {
        int count = 0;
        for (float x = -6; x <= 6; x += 0.5f) {
            for (float z = -6; z <= 6; z += 0.5f)
                count += SplatManager::Instance()->QueryInkCellStatus({x, 0, z}) == state;
        }
        return count;
    }
    /// Creates a floor that shows the ink texture, and is black where there is no ink.
    static void AddPaintableFloor() {
        UseSampleShaders({"Hidden/SplatBlit", "Hidden/UnwrapWorld", "Quillory/URP/LitV2Paint"});
        Folders::SetApplicationData("content");
        const auto material = std::make_shared<Material>(std::string("Quillory/URP/LitV2Paint"));
        material->SetColor("_BaseColor", {0, 0, 0, 1});
        material->EnableKeyword("_USEPAINT_ON");
        AssetPaths::Put("Paintable", material);
        MeshData quad = Mesh::BuiltIn("Builtin/Quad")->Data();
        quad.uv[1] = quad.uv[0];
        AssetPaths::Put("Floor", std::make_shared<Mesh>(quad));
        Make(R"({"rotation": [90, 0, 0], "scale": [10, 10, 1], "layer": "Ground", "BoxCollider": {"size": [1, 1, 0.01]},
                 "MeshRenderer": {"mesh": "Floor", "materials": ["Paintable"]}, "SplatObject": {}})");
        Make(R"({"tag": "MainCamera", "position": [0, 10, 0], "rotation": [90, 0, 0], "Light": {},
                 "Camera": {"orthographic": true}})");
    }
    /// Starts painting on a floor, with or without a compute shader.
    static SplatManager& StartPainting(bool useComputeShader) {
        SplatManager& ink = AddSplatManager();
        AddPaintableFloor();
        ink.SetUpGpu(useComputeShader);
        return ink;
    }
    /// Queues splats on the left, on the right, and in the middle, in this order.
    static void QueueSplats() {
        SplatDataPool& pool = SplatDataPool::Instance();
        pool.AddCommand({-3, 0, 2}, Vector3::Up(), kBlue, kTile, kSize, /*rotate=*/0);
        pool.AddCommand({3, 0, 2}, Vector3::Up(), kOrange, kTile, kSize, /*rotate=*/30);
        pool.AddCommand({0, 0, 2}, Vector3::Up(), kOrange, kTile, kSize, /*rotate=*/0);
    }
    static void QueueRemovalOfRightSplat() {
        SplatDataPool::Instance().AddClearCommand({3, 0, 2}, Vector3::Up(), kOrange, kTile, kSize, /*rotate=*/30);
    }
    /// Starts painting without drawing. The camera shows 10 metres on a screen of 1000 pixels.
    static void StartWithoutDrawing() {
        Graphics::SetDevice(nullptr);
        Screen::SetSize(1000, 1000);
        AddPaintableFloor();
        AddSplatManager().SetUpGpu();
    }
    /// Returns the colours of the ink on the left, in the middle and on the right, 2 metres above the image's centre.
    std::vector<std::string> ReadInkColors() {
        RenderFrame();
        std::vector<std::string> colors;
        for (const int x : {20, 50, 80}) {
            const Color32 pixel = image->GetPixel(x, 70);
            if (pixel.b > pixel.r + 80) colors.push_back("blue");
            else if (pixel.r > pixel.b + 80) colors.push_back("orange");
            else colors.push_back("none");
        }
        return colors;
    }

    /// Ink channels of the two camps, and how the splats look: the first tile of the texture, 2 metres wide.
    static constexpr int32_t kBlue = 0, kOrange = 1, kTile = 0;
    static constexpr Vector3 kSize{2, 2, 2};
};

TEST_F(SplatManagerTest, PaintsSquaresWithoutCorners) {
    SplatManager& ink = AddSplatManager();
    // The squares are all around the same cell. With a half size of 1, a square is a single cell, which counts as a
    // corner. The whole grid has 21 x 21 cells.
    const struct {
        int32_t halfSize;
        int paintedCells;
    } squares[] = {{INT32_MIN, 0}, {1, 0}, {2, 3 * 3 - 4}, {3, 5 * 5 - 4}, {INT32_MAX, 21 * 21}};
    for (const auto& [halfSize, paintedCells] : squares) {
        ink.PaintLogicPos({0, 0.4f, 0}, halfSize, Ink_Channel_1);
        EXPECT_EQ(CountFloorCells(Ink_Channel_1), paintedCells) << halfSize;
    }
}

TEST_F(SplatManagerTest, InkStaysOnItsFloor) {
    SplatManager& ink = AddSplatManager();
    ink.PaintLogicPos({0, 0.4f, 0}, INT32_MAX, Ink_Channel_1);
    EXPECT_EQ(ink.QueryInkCellStatus({0, 3, 0}), No_Ink) << "should not reach the bridge";
    EXPECT_EQ(ink.QueryInkCellStatus({0, 0.2f, 0}), No_Ink) << "should be too far above the floor";

    // Paint three cells of the bridge, whose centres are at x = -0.5, 0 and 0.5. A position exactly between two cells
    // belongs to the left one, so the right edge of the ink is painted, but the left edge isn't.
    ink.PaintLogicPos({0, 3, 0}, 2, Ink_Channel_2);
    EXPECT_EQ(CountFloorCells(Ink_Channel_2), 0) << "should only paint the bridge";
    EXPECT_EQ(ink.QueryInkCellStatus({0.75f, 2.95f, 0}), Ink_Channel_2);
    EXPECT_EQ(ink.QueryInkCellStatus({-0.75f, 2.95f, 0}), No_Ink);
}

TEST_F(SplatManagerTest, IgnoresPositionsOutsideGrid) {
    SplatManager& ink = AddSplatManager();
    for (const float outside : {NAN, INFINITY, -1e30f}) {
        ink.PaintLogicPos({outside, 0, outside}, 3, Ink_Channel_2);
        EXPECT_EQ(ink.QueryInkCellStatus({outside, 0, 0}), No_Ink);
    }
}

TEST_F(SplatManagerTest, NextBattleStartsWithoutInk) {
    AddSplatManager().PaintLogicPos({0, 0.4f, 0}, INT32_MAX, Ink_Channel_1);
    SplatManager::DestroySingleton();
    AddSplatManager();
    EXPECT_EQ(CountFloorCells(Ink_Channel_1), 0);
}

TEST_F(SplatManagerTest, ComputeShaderPaintsAllSplatsAtOnce) {
    SplatManager& ink = StartPainting(/*useComputeShader=*/true);
    ink.SplatPerFrame = 2;
    EXPECT_THAT(ReadInkColors(), Each("none"));
    QueueSplats();
    ink.PaintSplatsCS();
    EXPECT_THAT(ReadInkColors(), ElementsAre("blue", "orange", "orange"));

    QueueRemovalOfRightSplat();
    ink.ClearSplatsCS();
    EXPECT_THAT(ReadInkColors(), ElementsAre("blue", "orange", "none"));
    ink.ClearAllPaint();
    EXPECT_THAT(ReadInkColors(), Each("none"));
}

TEST_F(SplatManagerTest, OtherDevicesPaintSomeSplatsPerFrame) {
    SplatManager& ink = StartPainting(/*useComputeShader=*/false);
    ink.SplatPerFrame = 2;
    EXPECT_THAT(ReadInkColors(), Each("none"));
    QueueSplats();
    ink.PaintSplatsNormal();
    EXPECT_THAT(ReadInkColors(), ElementsAre("blue", "none", "orange")) << "should paint the first two splats";

    QueueRemovalOfRightSplat();
    ink.PaintClearCommands();
    EXPECT_THAT(ReadInkColors(), ElementsAre("blue", "none", "none"));
    ink.ClearAllPaint();
    EXPECT_THAT(ReadInkColors(), Each("none"));
}

TEST_F(SplatManagerTest, SplatsBeforeSetUpAreIgnored) {
    AddSplatManager();
    AddPaintableFloor();
    QueueSplats();
    EXPECT_TRUE(SplatDataPool::Instance().SplatCommands.empty()) << "there is no texture yet";
}

TEST_F(SplatManagerTest, NothingIsCreatedIfNobodyCanPaint) {
    SplatManager::ForceDisable() = true;
    AddSplatManager().SetUpGpu();
    EXPECT_FALSE(SplatManager::Instance()->EnableSplat());
}

TEST_F(SplatManagerTest, ParticlesPaintWhereTheyHitFloor) {
    StartWithoutDrawing();
    auto& painter = *Make(R"({"position": [1, 1, 1], "rotation": [90, 0, 0], "SplatParticlePainter": {},
        "ParticleSystem": {"main": {"duration": 0.1, "startSpeed": 5}, "collision": {"enabled": true},
                           "emission": {"bursts": [{"count": 3}]}}})")
                         .GetComponent<SplatParticlePainter>();
    painter.SetPaintData(/*channel=*/1, /*scale=*/2);
    RunFrames(15);
    const SplatDataPool& pool = SplatDataPool::Instance();
    ASSERT_FALSE(pool.SplatCommands.empty());
    EXPECT_EQ(pool.SplatCommands[0].channelMask, (Vector4{0, 1, 0, 0}));

    painter.OnRemoveEffect();
    ASSERT_EQ(pool.ClearCommands.size(), pool.SplatCommands.size()) << "should clear the same splats";
    EXPECT_EQ(pool.ClearCommands[0].matrix, pool.SplatCommands[0].matrix);
}

TEST_F(SplatManagerTest, DevelopersPaintWithMouse) {
    StartWithoutDrawing();
    Make(R"({"SplatMouseClick": {"brush": {"splatTexture": "Sheet"}}})");
    UIDriver ui([this] { RunFrames(1); });
    RunFrames(2);
    EXPECT_TRUE(ui.TapControl("Channel 1"));
    EXPECT_TRUE(ui.TapControl("Logic Test"));
    // The image is 1000 pixels wide and shows 10 metres, so this is 2 metres below its centre.
    Mouse::MoveTo({500, 300});
    Mouse::Press(MouseButton::Left);
    RunFrames(2);
    EXPECT_EQ(SplatManager::Instance()->QueryInkCellStatus({0, 0, -2}), Ink_Channel_2);
}

TEST_F(SplatManagerTest, DevelopersMoveCameraWithKeys) {
    StartWithoutDrawing();
    auto& tool = *Make(R"({"SplatMouseClick": {"brush": {"splatTexture": "Sheet"}}})").GetComponent<SplatMouseClick>();
    RunFrames(2);
    // While the right mouse button is held, W moves the camera forward by 10 metres per second, and Shift makes it
    // three times as fast. A frame lasts 1/30 of a second.
    Mouse::Press(MouseButton::Right);
    Keyboard::Press(KeyCode::W);
    Keyboard::Press(KeyCode::LeftShift);
    RunFrames(1);
    // The component never calls this function itself.
    tool.CameraControl();
    EXPECT_NEAR(tool.GetTransform().Position().z, 3 * 10 / 30.0f, 0.001f);
}

}  // namespace Quillory
