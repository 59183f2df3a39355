#include "devtools/testtools/OverDrawMonitor.h"

#include "engine/application/Screen.h"
#include "engine/device/testing/RenderingTest.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/Material.h"

namespace Quillory::TestTools {

using OverDrawMonitorTest = RenderingTest;

TEST_F(OverDrawMonitorTest, CountsLayersThatFillView) {
    // The monitor's shader is in this folder.
    Folders::SetApplicationData("content");
    Make(R"({"tag": "MainCamera", "Camera": {}})");
    const auto& measured =
        Make(R"({"OverDrawMonitor": {"SampleTime": 0.05}})").GetComponent<OverDrawMonitor>()->GetStatistics();
    // Only whole blocks of 32 x 32 pixels are counted. The screen has 100 x 100 pixels, so 3 x 3 blocks.
    constexpr int kCountedPixels = 9 * 32 * 32;
    for (const int layers : {1, 2}) {
        SceneObject& quad = Make(R"({"scale": [20, 20, 1], "MeshRenderer": {"mesh": "Builtin/Quad"}})");
        quad.GetTransform().SetPosition({0, 0, 2.0f + layers});
        quad.GetComponent<MeshRenderer>()->SetMaterial(std::make_shared<Material>("Quillory/Unlit"));
        RunFrames(5);
        EXPECT_EQ(measured.TotalShadedFragments, layers * kCountedPixels);
        EXPECT_EQ(measured.OverdrawRatio, layers);
        EXPECT_EQ(measured.IntervalAverageOverdraw, layers);
    }
    // This screen is too low for a block.
    Screen::SetSize(100, 31);
    RunFrames(5);
    EXPECT_EQ(std::tuple(measured.OverdrawRatio, measured.IntervalAverageOverdraw, measured.MaxOverdraw),
              std::tuple(0, 0, 2));
}

}  // namespace Quillory::TestTools
