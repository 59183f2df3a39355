#include "engine/application/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/CommandList.h"
#include "engine/render/Quality.h"
#include "engine/shapes/ShapeCommand.h"
#include "engine/shapes/ShapeDrawer.h"
#include "engine/shapes/ShapePass.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class ShapesTest : public GameTest {
protected:
    struct Drawer : ShapeDrawer {
        void DrawShapes(Camera& camera) override {
            ShapeCommand command(camera);
            draw(command);
        }
        std::function<void(ShapeCommand&)> draw;
    };

    /// The visible pixels on the screen: their number, weighted by opacity, and their centre.
    struct Ink {
        float area = 0;
        Vector2 centre;
    };

    void SetUp() override {
        Screen::SetSize(1600, 1000);
        camera.fieldOfView = 90;
        camera.GetTransform().SetPositionAndRotation({3, 0, 0}, Quaternion::Euler(0, 90, 0));
        drawer.Register(&camera);
    }

    /// Draws a frame with the given shapes. The camera is at (3, 0, 0), and looks along the x axis.
    Ink Draw(std::function<void(ShapeCommand&)> draw) {
        drawer.draw = std::move(draw);
        RunFrames(1);
        Ink ink;
        for (const auto& [event, list] : camera.CommandLists()) {
            for (const Command& command : list->commands) AddInk(std::get<Commands::DrawMesh>(command), ink);
        }
        if (ink.area > 0) ink.centre = ink.centre / ink.area;
        return ink;
    }

    void AddInk(const Commands::DrawMesh& draw, Ink& ink) const {
        const MeshData& data = draw.mesh->Data();
        for (size_t i = 0; i < data.indices.size(); i += 3) {
            Vector3 at[3];
            float opacity = 0;
            for (int k = 0; k < 3; ++k) {
                at[k] = camera.WorldToScreenPoint(draw.matrix.MultiplyPoint(data.vertices[data.indices[i + k]]));
                opacity += data.colors[data.indices[i + k]].a / 765.0f;
            }
            const float area = std::abs(Cross(at[1] - at[0], at[2] - at[0]).z) / 2 * opacity;
            ink.area += area;
            ink.centre += Vector2{at[0].x + at[1].x + at[2].x, at[0].y + at[1].y + at[2].y} * (area / 3);
        }
    }

    Camera& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    Drawer& drawer = SceneObject::Create("Drawer").AddComponent<Drawer>();
    const Color white = Color::White();
    const std::function<void(ShapeCommand&)> line = [this](ShapeCommand& draw) {
        draw.Line({9, 0, 0}, {9, 1, 0}, 1, white);
    };
};

class ShapeAreaTest : public ShapesTest {
protected:
    static float DiscArea(float radius) { return kPi * radius * radius; }
    /// Draws a shape whose width and radius are in pixels, and expects it to cover this area, with a tolerance of 1 %.
    void ExpectArea(float expected, const std::function<void(ShapeCommand&)>& draw) {
        const Ink ink = Draw([&](ShapeCommand& command) {
            command.style = {.thicknessUnit = ShapeUnit::Pixels, .radiusUnit = ShapeUnit::Pixels, .inScene = false};
            draw(command);
        });
        EXPECT_NEAR(ink.area, expected, expected * 0.01f);
    }

    // A unit is 100 pixels on the screen. The triangle has sides of 300, 400 and 500 pixels, and an incircle with a
    // radius of 100.
    const Vector3 a{0, 0, 0}, b{0, 3, 0}, c{4, 0, 0};
    const float triangleArea = 300 * 400 / 2;
};

TEST_F(ShapeAreaTest, LinesHaveRoundEnds) {
    ExpectArea(500 * 20 + DiscArea(10), [&](ShapeCommand& draw) { draw.Line(b, c, 20, white); });
    ExpectArea(DiscArea(40), [&](ShapeCommand& draw) { draw.Line(b, b, 80, white); });
}

TEST_F(ShapeAreaTest, ThinLineFadesInsteadOfDisappearing) {
    ExpectArea(500 * 0.25f, [&](ShapeCommand& draw) { draw.Line(b, c, 0.25f, white); });
}

TEST_F(ShapeAreaTest, PolylineMayContainSamePointTwice) {
    ExpectArea((300 + 400) * 10, [&](ShapeCommand& draw) { draw.Polyline(std::array{b, a, a, c}, 10, white); });
}

TEST_F(ShapeAreaTest, DiscsRingsAndArcs) {
    ExpectArea(0.4f * DiscArea(70), [&](ShapeCommand& draw) { draw.Disc(70, white.WithAlpha(0.4f)); });
    ExpectArea(2 * kPi * 100 * 8, [&](ShapeCommand& draw) { draw.Ring(100, 8, white); });
    ExpectArea((2 - 0.5f) * 100 * 8, [&](ShapeCommand& draw) { draw.Arc(100, 8, /*from=*/2, /*to=*/0.5f, white); });
}

TEST_F(ShapeAreaTest, RoundestTriangleIsItsIncircle) {
    ExpectArea(triangleArea, [&](ShapeCommand& draw) { draw.Triangle(a, b, c, /*roundness=*/0, white); });
    ExpectArea(DiscArea(100), [&](ShapeCommand& draw) { draw.Triangle(a, c, b, /*roundness=*/1, white); });
}

TEST_F(ShapeAreaTest, BorderOfTriangleIsInsideIt) {
    // The border is a tenth of the incircle's radius. The hole is the same triangle with 0.9 times its size.
    ExpectArea(triangleArea * (1 - 0.9f * 0.9f),
               [&](ShapeCommand& draw) { draw.TriangleBorder(a, b, c, 10, /*roundness=*/0, white); });
    ExpectArea(DiscArea(100) - DiscArea(90),
               [&](ShapeCommand& draw) { draw.TriangleBorder(a, b, c, 10, /*roundness=*/1, white); });
}

TEST_F(ShapeAreaTest, ShapesWithoutValidAreaAreInvisible) {
    ExpectArea(0, [&](ShapeCommand& draw) { draw.Triangle(a, b, b, 0.5f, white); });
    ExpectArea(0, [&](ShapeCommand& draw) { draw.Line(a, {NAN, 0, 0}, 5, white); });
    ExpectArea(0, [&](ShapeCommand& draw) { draw.Arc(INFINITY, 5, 0, 1, white); });
}

TEST_F(ShapesTest, TurnsCounterClockwiseAboutScreenCentre) {
    const Ink ink = Draw([&](ShapeCommand& draw) {
        draw.SetMatrix(Matrix4x4::TRS({500, 500, 0}, {}, Vector3::One()));
        draw.style.inScene = false;
        draw.PushMatrix();
        draw.Translate({9, 9, 0});
        draw.PopMatrix();
        draw.Translate({2, 0, 0});
        // A short arc at the top of a circle with a radius of 1. Angles start at the right.
        constexpr float kTop = kPi / 2;
        draw.Arc(1, 0.1f, kTop - 0.1f, kTop + 0.1f, white);
    });
    // Only the translation by 2 units counts: `PopMatrix` undoes the other one, and shapes on the screen ignore
    // `SetMatrix`.
    constexpr float kPixelsPerUnit = 100;
    const Vector2 screenCentre{800, 500}, circleCentre{2, 0}, topOfCircle{0, 1};
    EXPECT_LT(Distance(ink.centre, screenCentre + (circleCentre + topOfCircle) * kPixelsPerUnit), 1);
}

TEST_F(ShapesTest, ScreenShapesFollowWindowAndCamera) {
    // A disc in the centre of the screen, with a radius of one unit. The screen is `2 * orthographicSize` units high.
    const auto disc = [&](ShapeCommand& draw) {
        draw.style.inScene = false;
        draw.Disc(1, white);
    };
    for (const auto& [width, height, units] :
         {std::tuple(1600, 1000, 5), {800, 500, 5}, {800, 500, 10}, {900, 500, 10}}) {
        Screen::SetSize(width, height);
        camera.orthographicSize = static_cast<float>(units);
        const float radius = static_cast<float>(height) / static_cast<float>(2 * units);
        // Moving the camera must not change anything.
        for (const float cameraZ : {0.0f, 7.0f}) {
            camera.GetTransform().SetPosition({0, 0, cameraZ});
            const Ink ink = Draw(disc);
            EXPECT_NEAR(ink.area, kPi * radius * radius, radius * radius * 0.05f) << width << " " << units;
            EXPECT_LT(Distance(ink.centre, Vector2(width, height) / 2), 1) << width << " " << cameraZ;
        }
    }
}

// The camera is at x = 3 and has a field of view of 90 degrees: at any distance, the 1000 pixels of the screen's height
// show twice this distance.
TEST_F(ShapesTest, KeepsScreenRelativeWidthsAtAnyDistance) {
    for (const float distance : {2.0f, 60.0f}) {
        const Ink ink = Draw([&](ShapeCommand& draw) {
            draw.style.thicknessUnit = ShapeUnit::ScreenRelative;
            draw.Line({3 + distance, -distance / 5, 0}, {3 + distance, distance / 5, 0}, 1, white);
        });
        // The line is 200 pixels long and 10 wide, which is 1 % of the screen's height. Its round ends add a circle.
        EXPECT_NEAR(ink.area, 200 * 10 + kPi * 5 * 5, 20) << distance;
    }
}

TEST_F(ShapesTest, GradientFadesEvenlyFromCentreToEdge) {
    // The disc has a radius of 2 m. At a distance of 10 m, this is 100 pixels.
    const Ink disc = Draw([&](ShapeCommand& draw) {
        draw.SetMatrix(Matrix4x4::TRS({13, 0, 0}, {}, {2, 2, 2}));
        draw.SetRotation(camera.GetTransform().Rotation());
        draw.style.gradientFill = true;
        draw.style.gradientEnd = Color::Clear();
        draw.Disc(1, white);
    });
    // `area` is weighted with the opacity. If this falls evenly, a third is left, like the volume of a cone in a
    // cylinder.
    EXPECT_NEAR(disc.area, kPi * 100 * 100 / 3, 250);
}

TEST_F(ShapesTest, DrawingAgainAllocatesNothing) {
    Draw([&](ShapeCommand& draw) { draw.Disc(1, white); });
    EXPECT_EQ(AllocationsOf([&] { RunFrames(3); }), 0u) << "later frames should reuse the memory";
}

TEST_F(ShapesTest, ErrorWhileDrawingKeepsPreviousShapes) {
    // `PopStyle` fails, because there is no style to restore.
    const auto failing = [&](ShapeCommand&) {
        ShapeCommand::Current().Translate({9, 0, 0});
        ShapeCommand::Current().Line({}, {0, 1, 0}, 1, white);
        ShapeCommand::Current().PopStyle();
    };
    EXPECT_GT(Draw(failing).area, 0);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_THROW(ShapeCommand::Current(), Error) << "there is only a current command during `DrawShapes`";
}

TEST_F(ShapesTest, DrawsOnceAlthoughRegisteredTwice) {
    drawer.Register(&camera);
    EXPECT_GT(Draw(line).area, 0);
    EXPECT_EQ(ShapePass::Of(camera).List().shapes.size(), 1u);
    drawer.Unregister();
    EXPECT_EQ(Draw(line).area, 0);
}

TEST_F(ShapesTest, DebugOnceAppliesToOneFrame) {
    ShapeDrawer::DebugOnce() = true;  // Logs what is drawn in the next frame.
    Draw(line);
    EXPECT_FALSE(ShapeDrawer::DebugOnce());
}

TEST_F(ShapesTest, DrawsOnlyIfPipelineHasFeature) {
    const auto features = std::make_shared<RendererData>(RendererData{{{"VectorShapes", false}}});
    Quality::Current().SetPipeline(std::make_shared<RenderPipelineAsset>(RenderPipelineAsset{.renderer = features}));
    EXPECT_EQ(Draw(line).area, 0);
    features->features[0].active = true;
    EXPECT_GT(Draw(line).area, 0);
}

TEST_F(ShapesTest, DrawerMayRespectCullingMask) {
    camera.cullingMask = 1 << 1;  // The drawer is on layer 0.
    EXPECT_GT(Draw(line).area, 0) << "by default, the culling mask should not matter";
    drawer.useCullingMasks = true;
    EXPECT_EQ(Draw(line).area, 0);
}

}  // namespace Quillory
