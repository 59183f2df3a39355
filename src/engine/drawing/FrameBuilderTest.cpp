/*
 * Checks the plans that FrameBuilder produces, without a device, by reading their passes and draw
 * calls as plain data. A fixture builds one small scene from JSON and runs it for some frames. The
 * tests then change objects, materials or quality settings, run a frame where game code has to
 * react, and compare pass names, draw counts or single draws with what they expect. The builder
 * remembers scenery shadows and reuses memory between plans, so the order of calls within a test
 * affects the results.
 */
#include "engine/drawing/FrameBuilder.h"

#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/scene/Layers.h"
#include "engine/shading/ParsedShader.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;

/// For each pass, its name and its number of draw calls.
using Passes = std::vector<std::pair<std::string, int>>;

class FrameBuilderTest : public GameTest {
protected:
    /// The pass "Scene" draws the boxes in front of the camera, the sky, the smoke and the line.
    static constexpr int kVisibleBoxes = 3, kSkySmokeAndLine = 3;
    /// Draw calls for the three visible boxes, which are "Near", "Far" and "Floor", in this order.
    static constexpr int kAllCombined = 1, kTwoCombined = 2, kNoneCombined = 3;

    // The members are initialised before this body runs, so the boxes already exist when they are
    // looked up. The loop gives "Floor" 1, "Far" 2, "Near" 3 and "Behind" 4.
    FrameBuilderTest() {
        // Give each renderer a different value, so that none of them are combined into one draw call.
        for (float glow = 0; const char* name : {"Floor", "Far", "Near", "Behind"})
            RendererAt(name).properties.SetFloat("_Glow", ++glow);
        // The smoke emits its particles over time, so some frames must pass before it has anything
        // to draw.
        RunFrames(20);
    }

    /// Gives all renderers the same values, so that they can be combined into one draw call.
    void MakeBoxesEqual() {
        // "Behind" is included although the camera doesn't see it, because it casts a shadow and
        // would otherwise need its own draw call in the pass "Shadows".
        for (const char* name : {"Floor", "Far", "Near", "Behind"}) RendererAt(name).properties.SetFloat("_Glow", 1);
    }
    /// Runs a frame. Omits passes that draw and copy nothing.
    Passes RunAndListPasses() {
        // The builder doesn't call game code, so a frame has to run first for components to react
        // to what the test has changed.
        RunFrames(1);
        Passes passes;
        // A pass that copies depth is kept even without draw calls, which is why a test can expect
        // {"Depth", 0}. The names are copied into strings, so the result stays usable after the
        // next plan replaces this one.
        for (const PlannedPass& pass : builder.Frame().passes) {
            if (pass.drawCount || pass.depthFrom) passes.emplace_back(pass.name, int(pass.drawCount));
        }
        return passes;
    }
    Transform& At(std::string_view name) const { return need(scene.GetTransform().Find(name), "object"); }
    // Asks for the base class, because "Near" has a SkinnedMeshRenderer while the other boxes have
    // a MeshRenderer.
    Renderer& RendererAt(std::string_view name) const {
        return need(At(name).Object().GetComponent<Renderer>(), "renderer");
    }

    // The positions matter to the tests. The camera is at z = -8, so "Near" is 8 units in front of
    // it along z, "Far" is 17, and "Behind" at z = -10 is out of view. "Smoke" at z = 3 is farther
    // away than "Line" at z = 1. "Near" is the only box on the layer "Ground", which the outline
    // test relies on.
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
    // Has to stay the same object during a test, because a second plan omits the pass "Scenery
    // shadows" only if this builder has already planned it.
    FrameBuilder builder;
};

// "Floor" is expected after "Far" although its centre is closer to the camera. The sky follows the
// opaque boxes, and "Smoke" precedes "Line" because it is farther away.
TEST_F(FrameBuilderTest, DrawsOpaqueFrontToBackAndTransparentBackToFront) {
    std::vector<std::string> order;
    const FramePlan& plan = builder.Frame();
    for (const PlannedPass& pass : plan.passes) {
        // The name is a plain character pointer. Comparing it with a string_view compares the text
        // instead of the addresses.
        if (pass.name != std::string_view("Scene")) continue;
        // The sky has no renderer, so its shader's name stands for it in the list.
        for (const PlannedDraw& draw : plan.DrawsOf(pass))
            order.push_back(draw.renderer ? draw.renderer->Object().Name() : draw.shader->Name());
    }
    EXPECT_THAT(order, ::testing::ElementsAre("Near", "Far", "Floor", "Quillory/Sky", "Smoke", "Line"));
}

TEST_F(FrameBuilderTest, DrawsShadowsSceneAndCanvases) {
    // The floor is so large that it counts as scenery. The other three boxes cast shadows, too, but the one behind the
    // camera isn't visible. The pass "Smooth" smooths the edges of the image. The canvas needs one draw call for its
    // images, and one for its texts.
    EXPECT_EQ(RunAndListPasses(), (Passes{{"Scenery shadows", 1},
                                          {"Shadows", 3},
                                          {"Scene", kVisibleBoxes + kSkySmokeAndLine},
                                          {"Smooth", 1},
                                          {"Canvases", 2}}));
}

TEST_F(FrameBuilderTest, KeepsSceneryShadowsUntilCameraMovesAway) {
    // This first plan contains the scenery shadows that the next one is expected to reuse. Without
    // it, the next check would find the additional pass.
    EXPECT_EQ(RunAndListPasses().at(0).first, "Scenery shadows");
    At("Near").SetPosition({1, 1, 0});
    // A move of 0.01 units is small enough to keep the shadows, while the move to x = 5 below must
    // cause them to be drawn again.
    At("Camera").SetPosition({0.01f, 2, -8});
    EXPECT_EQ(RunAndListPasses(),
              (Passes{{"Shadows", 3}, {"Scene", kVisibleBoxes + kSkySmokeAndLine}, {"Smooth", 1}, {"Canvases", 2}}))
        << "the shadows of the scenery must be kept, even if a box moves";
    At("Camera").SetPosition({5, 2, -8});
    EXPECT_EQ(RunAndListPasses().at(0).first, "Scenery shadows");
}

TEST_F(FrameBuilderTest, FollowsQualitySettings) {
    // A shadow distance of 0 removes both shadow passes from the plan.
    const auto pipeline = std::make_shared<RenderPipelineAsset>(RenderPipelineAsset{.shadowDistance = 0});
    pipeline->renderer =
        std::make_shared<RendererData>(RendererData{{{.name = "OutlineEnemyMask", .layers = {"Ground"}},
                                                     {.name = "OutlineEnemy", .layers = {"Ground"}},
                                                     {"OutlineFriend", false, false, {"Default"}}}});
    Quality::Current().SetPipeline(pipeline);
    // Splits the scene into two passes, since the copy must contain the opaque objects but comes
    // before the sky, the smoke and the line.
    Quality::Current().depthTexture = true;
    // The camera has a Bloom component in all tests, but the passes "Bright", "Blur" and "Glow"
    // only appear with this setting.
    Camera::Main()->postProcessing = true;
    // There are no shadows. The depth is copied after the opaque objects. Only the feature "OutlineEnemy" draws
    // outlines: "OutlineFriend" is disabled, and a mask isn't needed. Its layer contains one box.
    EXPECT_EQ(RunAndListPasses(), (Passes{{"Scene", kVisibleBoxes + 1},
                                          {"Depth", 0},
                                          {"Scene", kSkySmokeAndLine},
                                          {"Smooth", 1},
                                          {"Bright", 1},
                                          {"Blur", 1},
                                          {"Glow", 1},
                                          {"Canvases", 2}}));
}

// A pass that only clears depth may normally be merged into the next pass with the same target.
// Here the depth is read in between, so the clearing must stay before the copy, or the copy would
// contain old depth.
TEST_F(FrameBuilderTest, ClearsSeparateDepthBufferBeforeCopyingIt) {
    Quality::Current().depthTexture = true;
    Camera& camera = *Camera::Main();
    camera.clear = CameraClear::Depth;
    camera.colorBuffer = std::make_shared<RenderTexture>(8, 8);
    camera.depthBuffer = std::make_shared<RenderTexture>(8, 8, 24);
    // Without opaque objects, nothing but the clearing comes before the copy.
    for (const char* name : {"Floor", "Far", "Near", "Behind"}) At(name).Object().SetActive(false);
    RunFrames(1);
    // Reads the plan directly, because RunAndListPasses would omit a pass that only clears.
    const std::vector<PlannedPass>& passes = builder.Frame().passes;
    const auto copy = std::ranges::find(passes, camera.depthBuffer.get(), &PlannedPass::depthFrom);
    // Also excludes the first pass, because std::prev below needs a pass before the copy.
    ASSERT_TRUE(copy != passes.end() && copy != passes.begin());
    const PlannedPass& passBefore = *std::prev(copy);
    EXPECT_TRUE(passBefore.clearDepth);
    EXPECT_EQ(passBefore.target.depth, camera.depthBuffer.get());
}

TEST_F(FrameBuilderTest, RecoversFromExcessiveBlendShapeWeight) {
    MeshData quad = Mesh::BuiltIn("Builtin/Quad")->Data();
    // Moves all vertices by the same vector, so looking at the first vertex is enough to measure
    // the offset.
    quad.blendShapes = {{"up", std::vector(quad.vertices.size(), Vector3::Up())}};
    auto& renderer = *At("Near").Object().GetComponent<SkinnedMeshRenderer>();
    renderer.mesh = std::make_shared<Mesh>(quad);
    // Returns how far the blend shape has moved the mesh that is drawn.
    const auto drawnOffset = [&] {
        RunFrames(1);
        const FramePlan& plan = builder.Frame();
        // Finds the first draw call of this renderer in the whole plan, whichever pass it belongs
        // to.
        const auto draw = std::ranges::find(plan.draws, &renderer, &PlannedDraw::renderer);
        return need(draw == plan.draws.end() ? nullptr : draw->mesh, "mesh").Data().vertices[0] - quad.vertices[0];
    };
    renderer.SetBlendShapeWeight(0, 1e20f);
    EXPECT_EQ(drawnOffset(), Vector3()) << "should draw the original mesh";
    EXPECT_EQ(TakeErrors().size(), 1u) << "the vertices are too far away";
    renderer.SetBlendShapeWeight(0, 50);
    // Weights are percentages: 50 moves the vertices by half of the shape's offset. This also
    // shows that the earlier failure has no lasting effect.
    EXPECT_EQ(drawnOffset(), Vector3::Up() * 0.5f);
}

TEST_F(FrameBuilderTest, CombinesCopiesOfMeshUnlessMirrored) {
    MakeBoxesEqual();
    EXPECT_EQ(RunAndListPasses(), (Passes{{"Scenery shadows", 1},
                                          {"Shadows", 1},
                                          {"Scene", kAllCombined + kSkySmokeAndLine},
                                          {"Smooth", 1},
                                          {"Canvases", 2}}));
    // No frame runs in between, so the plan is built again for an unchanged scene and must manage
    // with the memory it already has.
    EXPECT_EQ(AllocationsOf([&] { builder.Frame(); }), 0u);
    // A negative scale on one axis reverses the winding of the triangles, so "Far" can't share a
    // draw call with the others. The scene then needs 2 draw calls for its boxes instead of 1, and
    // so do the shadows.
    At("Far").SetLocalScale({-1, 1, 1});
    EXPECT_EQ(RunAndListPasses(),
              (Passes{{"Shadows", 2}, {"Scene", kTwoCombined + kSkySmokeAndLine}, {"Smooth", 1}, {"Canvases", 2}}));
}

TEST_F(FrameBuilderTest, CombinesBlendedObjectsOnlyIfNoneIsBetweenThem) {
    MakeBoxesEqual();
    const auto additive = std::make_shared<Material>("Quillory/Lit");
    additive->SetFloat("_DstBlend", float(BlendFactor::One));
    // In drawing order, the boxes are now blended, opaque, blended. In the pass "Shadows", "Near"
    // is drawn alone, while "Far" and "Behind" still share a material and are combined, which
    // makes 2 draw calls.
    for (const char* name : {"Near", "Floor"}) RendererAt(name).SetSharedMaterial(additive);
    EXPECT_EQ(RunAndListPasses(), (Passes{{"Scenery shadows", 1},
                                          {"Shadows", 2},
                                          {"Scene", kNoneCombined + kSkySmokeAndLine},
                                          {"Smooth", 1},
                                          {"Canvases", 2}}))
        << "\"Far\" is between them, and blended objects must keep their order";
    // All three visible boxes now match. The shadows still need 2 draw calls, because "Near" and
    // "Far" are combined but "Behind" keeps the old material.
    RendererAt("Far").SetSharedMaterial(additive);
    EXPECT_EQ(RunAndListPasses(),
              (Passes{{"Shadows", 2}, {"Scene", kAllCombined + kSkySmokeAndLine}, {"Smooth", 1}, {"Canvases", 2}}));
}

TEST_F(FrameBuilderTest, CombinesObjectsIfOnlyVertexShaderUsesTheirMatrix) {
    MakeBoxesEqual();
    // An instanced draw call has one matrix per instance. The snippets contain little more than
    // the matrix's name, so only the section in which it occurs decides. Its use in the common
    // section must prevent combining, just like its use in the fragment shader.
    const std::pair<const char*, int> cases[] = {
        {"@pass A\n@vertex\n_ObjectToWorld\n@fragment\n//", kAllCombined},
        {"@pass A\n@vertex\n//\n@fragment\n_ObjectToWorld", kNoneCombined},
        {"@common\n_ObjectToWorld\n@pass A\n@vertex\n//\n@fragment\n//", kNoneCombined}};
    for (const auto& [code, draws] : cases) {
        const auto own = std::make_shared<Material>(AssetRef<Shader>(std::make_shared<Shader>("Own", code)));
        for (const char* name : {"Near", "Floor", "Far"}) RendererAt(name).SetSharedMaterial(own);
        const Passes passes = RunAndListPasses();
        // Only the last three passes are compared, so that shadow passes before them don't matter.
        // This check keeps `end() - 3` within the vector.
        ASSERT_GE(passes.size(), 3u);
        EXPECT_EQ(Passes(passes.end() - 3, passes.end()),
                  (Passes{{"Scene", draws + kSkySmokeAndLine}, {"Smooth", 1}, {"Canvases", 2}}))
            << code;
    }
}

TEST_F(FrameBuilderTest, CombinesEqualGraphicsUnlessOthersBetweenThemTouch) {
    At("Canvas").Object().SetActive(false);
    SceneObject& list = ObjectTemplate::Parse(R"({"Canvas": {}, "children": [
        {"name": "1", "Image": {}, "StencilMask": {}, "children": [{"Image": {}}, {"Text": {"text": "One"}}]},
        {"name": "2", "Image": {}, "StencilMask": {}, "children": [{"Image": {}}, {"Text": {"text": "Two"}}]}]})",
                                              "list")
                            ->Instantiate();
    // Images are 100 pixels wide. Each mask needs four draw calls: for the mask, the image and the text inside it, and
    // for removing the mask again.
    constexpr int kDrawsOfMask = 4;
    const auto placeSecondMaskAt = [&](float x) { list.GetTransform().Find("2")->SetLocalPosition({x, 0, 0}); };
    // Leaves a gap of 20 pixels between the images, so each of the four steps can serve both masks
    // in one draw call. At 99, they overlap by one pixel, and the total becomes 8.
    placeSecondMaskAt(120);
    EXPECT_EQ(RunAndListPasses().back(), std::pair(std::string("Canvases"), kDrawsOfMask))
        << "if the masks don't touch, both must be drawn together";
    placeSecondMaskAt(99);
    EXPECT_EQ(RunAndListPasses().back(), std::pair(std::string("Canvases"), 2 * kDrawsOfMask))
        << "if they overlap, one must be drawn after the other";
}

TEST_F(FrameBuilderTest, WarmsUpEffectsWithAndWithoutMesh) {
    const Material effect("Common/Sprites/Default");
    std::set<bool> hasMesh;
    // Draws without a mesh take their triangles from the plan's own vertices. The set is sorted
    // and has no duplicates, so the expected {false, true} means that both kinds occur at least
    // once.
    for (const PlannedDraw& draw : builder.WarmUp(effect).draws) hasMesh.insert(draw.mesh != nullptr);
    EXPECT_THAT(hasMesh, ElementsAre(false, true));
}

TEST_F(FrameBuilderTest, SteadyFrameAllocatesNothing) {
    // The first plan may allocate while its vectors grow. Clearing a plan keeps that memory, so
    // the second one needs none.
    builder.Frame();
    EXPECT_EQ(AllocationsOf([&] { builder.Frame(); }), 0u);
}

}  // namespace Quillory
