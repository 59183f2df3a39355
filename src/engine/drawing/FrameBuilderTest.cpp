#include "engine/drawing/FrameBuilder.h"

#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/scene/Layers.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class FrameBuilderTest : public GameTest {
protected:
    FrameBuilderTest() {
        // Give each renderer a different value, so that none of them are combined into one draw call.
        for (float glow = 0; const char* name : {"Floor", "Far", "Near", "Behind"})
            RendererAt(name).properties.SetFloat("_Glow", ++glow);
        RunFrames(20);
    }

    /// Runs a frame. Returns the name and the number of draw calls of each pass that isn't empty.
    std::string RunAndListPasses() {
        RunFrames(1);
        std::string text;
        for (const PlannedPass& pass : builder.Frame().passes) {
            if (pass.drawCount || pass.depthFrom) text += Format("{0} {1}, ", pass.name, pass.drawCount);
        }
        return text;
    }
    Transform& At(std::string_view name) const { return need(scene.GetTransform().Find(name), "object"); }
    Renderer& RendererAt(std::string_view name) const {
        return need(At(name).Object().GetComponent<Renderer>(), "renderer");
    }

    SceneObject& scene = ObjectTemplate::Parse(R"({"children": [
        {"name": "Camera", "tag": "MainCamera", "position": [0, 2, -8], "Camera": {}, "Bloom": {"skipIterations": 8}},
        {"rotation": [45, 30, 0], "Light": {}},
        {"Light": {"type": "point"}},
        {"name": "Floor", "scale": [40, 0.1, 40], "MeshRenderer": {"mesh": "Builtin/Box"}},
        {"name": "Far", "position": [0, 1, 9], "MeshRenderer": {"mesh": "Builtin/Box"}},
        {"name": "Near", "layer": "Ground", "position": [0, 1, 0], "SkinnedMeshRenderer": {"mesh": "Builtin/Box"}},
        {"name": "Behind", "position": [0, 1, -10], "MeshRenderer": {"mesh": "Builtin/Box"}},
        {"name": "Line", "LineRenderer": {"positions": [[0, 1, 1], [1, 1, 1]]}},
        {"name": "Smoke", "position": [0, 1, 3], "ParticleSystemRenderer": {},
         "ParticleSystem": {"main": {"loop": true}, "emission": {"rate": 100}}},
        {"name": "Canvas", "Canvas": {}, "children": [{"Image": {}}, {"Image": {"color": "#ff0000"}},
                                                      {"Text": {"text": "One"}}, {"Text": {"text": "Two"}}]}]})",
                                               "test")
                             ->Instantiate();
    FrameBuilder builder;
};

TEST_F(FrameBuilderTest, DrawsOpaqueFrontToBackAndTransparentBackToFront) {
    std::string order;
    const FramePlan& plan = builder.Frame();
    for (const PlannedPass& pass : plan.passes) {
        if (pass.name != std::string_view("Scene")) continue;
        for (const PlannedDraw& draw : plan.DrawsOf(pass)) {
            order += (draw.renderer ? draw.renderer->Object().Name() : draw.shader->Name()) + " ";
        }
    }
    EXPECT_EQ(order, "Near Far Floor Quillory/Sky Smoke Line ");
}

TEST_F(FrameBuilderTest, KeepsSceneryShadowsAndFollowsQuality) {
    // The pass "Scene" draws "Near", "Far", "Floor", the sky, the smoke and the line.
    EXPECT_EQ(RunAndListPasses(), "Scenery shadows 1, Shadows 3, Scene 6, Smooth 1, Canvases 2, ");
    At("Near").SetPosition({1, 1, 0});
    At("Camera").SetPosition({0.01f, 2, -8});
    EXPECT_EQ(RunAndListPasses(), "Shadows 3, Scene 6, Smooth 1, Canvases 2, ")
        << "the shadows of the scenery must be kept while the camera hardly moves";
    At("Camera").SetPosition({5, 2, -8});
    EXPECT_TRUE(RunAndListPasses().starts_with("Scenery shadows"));

    const auto pipeline = std::make_shared<RenderPipelineAsset>(RenderPipelineAsset{.shadowDistance = 0});
    pipeline->renderer =
        std::make_shared<RendererData>(RendererData{{{.name = "OutlineEnemyMask", .layers = {"Ground"}},
                                                     {.name = "OutlineEnemy", .layers = {"Ground"}},
                                                     {"OutlineFriend", false, false, {"Default"}}}});
    Quality::Current().SetPipeline(pipeline);
    Quality::Current().depthTexture = true;
    Camera::Main()->postProcessing = true;
    EXPECT_EQ(RunAndListPasses(), "Scene 4, Depth 0, Scene 3, Smooth 1, Bright 1, Blur 1, Glow 1, Canvases 2, ");
}

TEST_F(FrameBuilderTest, CombinesCopiesOfMeshUnlessTheyDiffer) {
    for (const char* name : {"Floor", "Far", "Near", "Behind"}) RendererAt(name).properties.SetFloat("_Glow", 1);
    // Besides the visible boxes "Floor", "Far" and "Near", the pass "Scene" draws the sky, the smoke and the line. So
    // it has 4 draw calls if all three boxes are combined, and 6 if none are.
    EXPECT_EQ(RunAndListPasses(), "Scenery shadows 1, Shadows 1, Scene 4, Smooth 1, Canvases 2, ");
    EXPECT_EQ(AllocationsOf([&] { builder.Frame(); }), 0u);
    At("Far").SetLocalScale({-1, 1, 1});
    EXPECT_EQ(RunAndListPasses(), "Shadows 2, Scene 5, Smooth 1, Canvases 2, ")
        << "mirrored copies must be drawn separately";
    At("Far").SetLocalScale({1, 1, 1});

    const auto additive = std::make_shared<Material>("Quillory/Lit");
    additive->SetFloat("_DstBlend", 1);
    for (const char* name : {"Near", "Floor"}) RendererAt(name).SetSharedMaterial(additive);
    EXPECT_EQ(RunAndListPasses(), "Scenery shadows 1, Shadows 2, Scene 6, Smooth 1, Canvases 2, ")
        << "blended objects must keep their order";
    RendererAt("Far").SetSharedMaterial(additive);
    EXPECT_EQ(RunAndListPasses(), "Shadows 2, Scene 4, Smooth 1, Canvases 2, ")
        << "blended neighbours must be combined";

    // Boxes can be combined if only the vertex shader uses their matrix.
    const std::pair<const char*, const char*> cases[] = {
        {"@pass A\n@vertex\n_ObjectToWorld\n@fragment\n//", "Scene 4, Smooth 1, Canvases 2, "},
        {"@pass A\n@vertex\n//\n@fragment\n_ObjectToWorld", "Scene 6, Smooth 1, Canvases 2, "},
        {"@common\n_ObjectToWorld\n@pass A\n@vertex\n//\n@fragment\n//", "Scene 6, Smooth 1, Canvases 2, "}};
    for (const auto& [code, passes] : cases) {
        const auto own = std::make_shared<Material>(AssetRef<Shader>(std::make_shared<Shader>("Own", code)));
        for (const char* name : {"Near", "Floor", "Far"}) RendererAt(name).SetSharedMaterial(own);
        EXPECT_THAT(RunAndListPasses(), ::testing::EndsWith(passes)) << code;
    }
}

TEST_F(FrameBuilderTest, CombinesEqualGraphicsUnlessOthersBetweenThemTouch) {
    At("Canvas").Object().SetActive(false);
    SceneObject& list = ObjectTemplate::Parse(R"({"Canvas": {}, "children": [
        {"name": "1", "Image": {}, "StencilMask": {}, "children": [{"Image": {}}, {"Text": {"text": "One"}}]},
        {"name": "2", "Image": {}, "StencilMask": {}, "children": [{"Image": {}}, {"Text": {"text": "Two"}}]}]})",
                                              "list")
                            ->Instantiate();
    // Images are 100 pixels wide. At a distance of 120 pixels, the two masks with their children don't touch, and share
    // their four draw calls. At 99 pixels they overlap, and each needs its own four.
    for (const auto& [distance, draws] : {std::pair{120.0f, "Canvases 4, "}, {99, "Canvases 8, "}}) {
        list.GetTransform().Find("2")->SetLocalPosition({distance, 0, 0});
        EXPECT_TRUE(RunAndListPasses().ends_with(draws)) << RunAndListPasses();
    }
}

TEST_F(FrameBuilderTest, SteadyFrameAllocatesNothing) {
    builder.Frame();
    EXPECT_EQ(AllocationsOf([&] { builder.Frame(); }), 0u);
}

}  // namespace Quillory
