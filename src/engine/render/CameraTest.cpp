#include "engine/render/Camera.h"

#include "engine/application/Screen.h"
#include "engine/render/LODGroup.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

class CallbackRecorder final : public Component {
public:
    std::vector<std::string>* calls = nullptr;
    /// Called by every callback.
    Delegate<void()> onNotice;

protected:
    void OnPreCull() override { Note("PreCull"); }
    void OnPreRender() override { Note("PreRender"); }
    void OnPostRender() override { Note("PostRender"); }
    void OnWillRenderObject() override { Note("WillRenderObject"); }
    void OnBecameVisible() override { Note("BecameVisible"); }
    void OnBecameInvisible() override { Note("BecameInvisible"); }

private:
    void Note(const char* what) {
        calls->push_back(what);
        if (onNotice) onNotice();
    }
};

}  // namespace

class CameraTest : public GameTest {
protected:
    static MeshRenderer& AddBox(const Vector3& position, Transform* parent = nullptr) {
        auto& box = SceneObject::Create("box", parent).AddComponent<MeshRenderer>();
        box.mesh = Mesh::BuiltIn("Builtin/Box");
        box.GetTransform().SetLocalPosition(position);
        return box;
    }
    CallbackRecorder& AddRecorder(const Component& sibling) {
        auto& watcher = sibling.Object().AddComponent<CallbackRecorder>();
        watcher.calls = &calls;
        return watcher;
    }
    std::vector<std::string> RunFrameAndTakeCalls() {
        RunFrames(1);
        return std::exchange(calls, {});
    }

    Camera& camera = SceneObject::Create("camera").AddComponent<Camera>();
    std::vector<std::string> calls;
};

TEST_F(CameraTest, MainCameraHasTag) {
    EXPECT_EQ(Camera::Main(), nullptr);
    camera.Object().SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), &camera);
}

class CameraPointTest : public CameraTest {
protected:
    CameraPointTest() {
        Screen::SetSize(1600, 900);
        camera.fieldOfView = 90;
        camera.GetTransform().SetLocalPose({5, 1, 5}, Quaternion::Euler(0, 90, 0), {3, 1, 2});
    }
    /// Projects a point onto the screen. Expects the same point when going back, along a ray, and with the matrices.
    void ExpectPointsRaysAndMatricesToAgree() {
        const Vector3 pixel = camera.WorldToScreenPoint(point);
        EXPECT_LT(Distance(camera.ScreenToWorldPoint(pixel), point), 1e-4f);
        const Ray ray = camera.ScreenPointToRay({pixel.x, pixel.y});
        EXPECT_LT(Distance(ray.GetPoint(Distance(ray.origin, point)), point), 1e-4f);
        const Vector3 clip = (camera.ProjectionMatrix() * camera.WorldToCameraMatrix()).MultiplyPoint(point);
        EXPECT_LT(Distance(Vector2{(clip.x + 1) * 800, (clip.y + 1) * 450}, {pixel.x, pixel.y}), 0.01f);
    }

    /// 10 m ahead of the camera (along x), 5 m up and 2 m to the left (along +z when looking along +x).
    const Vector3 point{15, 6, 7};
};

TEST_F(CameraPointTest, PointBehindCameraIsMirrored) {
    // With this field of view, 10 m ahead, half of the screen's height (450 pixels) is 10 m. So a metre is 45 pixels.
    EXPECT_LT(Distance(camera.WorldToScreenPoint(point), {800 - 2 * 45, 450 + 5 * 45, 10}), 0.01f);
    const Vector3 behind{-5, 6, 7};
    EXPECT_LT(Distance(camera.WorldToScreenPoint(behind), {800 + 2 * 45, 450 - 5 * 45, -10}), 0.01f);
}

TEST_F(CameraPointTest, PointsRaysAndMatricesAgree) {
    camera.GetTransform().Rotate({10, -5, 20});
    ExpectPointsRaysAndMatricesToAgree();
    camera.orthographic = true;
    ExpectPointsRaysAndMatricesToAgree();
}

class CameraViewTest : public CameraTest {
protected:
    CameraViewTest() {
        AddRecorder(camera);
        AddRecorder(box);
    }
    void ExpectBoxEntersView() {
        EXPECT_THAT(RunFrameAndTakeCalls(),
                    ElementsAre("PreCull", "BecameVisible", "WillRenderObject", "PreRender", "PostRender"));
        EXPECT_THAT(RunFrameAndTakeCalls(), ElementsAre("PreCull", "WillRenderObject", "PreRender", "PostRender"));
    }
    void ExpectBoxLeavesView() {
        EXPECT_THAT(RunFrameAndTakeCalls(), ElementsAre("PreCull", "PreRender", "BecameInvisible", "PostRender"));
        EXPECT_FALSE(box.IsVisible());
    }

    /// The box is 1 m wide.
    MeshRenderer& box = AddBox({0, 0, 10});
};

TEST_F(CameraViewTest, SeesBoxUntilItIsCompletelyOutside) {
    // With a field of view of 90 degrees, half the height of the view is its distance.
    constexpr float kDistanceOfBack = 10.5f, kHalfBox = 0.5f, kAspect = 2;
    camera.fieldOfView = 90;
    camera.aspect = kAspect;
    constexpr float kRightEdge = kDistanceOfBack * kAspect + kHalfBox;
    box.GetTransform().SetPosition({kRightEdge - 0.1f, 0, 10});
    ExpectBoxEntersView();
    box.GetTransform().SetPosition({kRightEdge + 0.1f, 0, 10});
    ExpectBoxLeavesView();

    box.GetTransform().SetPosition({0, 0, 10});
    ExpectBoxEntersView();
    camera.farPlane = 9.4f;
    ExpectBoxLeavesView();
}

TEST_F(CameraViewTest, DoesntSeeOtherLayersDisabledRenderersAndMereShadows) {
    ExpectBoxEntersView();
    camera.cullingMask = ~1u;  // The box is on layer 0.
    ExpectBoxLeavesView();
    camera.cullingMask = 1;
    ExpectBoxEntersView();
    box.SetEnabled(false);
    ExpectBoxLeavesView();
    box.SetEnabled(true);
    ExpectBoxEntersView();
    box.shadowCastingMode = ShadowCastingMode::ShadowsOnly;
    ExpectBoxLeavesView();
}

TEST_F(CameraTest, CallbacksMayDestroyCameraAndRenderers) {
    MeshRenderer &first = AddBox({0, 0, 5}), &second = AddBox({0, 0, 6});
    AddRecorder(second);
    // Two components receive the callbacks of the first box. One destroys itself. The other one asks the camera to
    // render again, which fails, and then destroys everything. So the second box is never rendered.
    CallbackRecorder& quitter = AddRecorder(first);
    quitter.onNotice = [&] { SceneObject::DestroyImmediate(quitter); };
    AddRecorder(first).onNotice = [&] {
        camera.Render();
        for (SceneObject* object : {&second.Object(), &camera.Object(), &first.Object()}) object->DestroyImmediate();
    };
    EXPECT_THAT(RunFrameAndTakeCalls(), ElementsAre("BecameVisible", "BecameVisible"));
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_THAT(RunFrameAndTakeCalls(), IsEmpty());
    EXPECT_TRUE(Renderer::All().empty());
}

TEST_F(CameraTest, OverlaysAreDrawnOnlyInStack) {
    const auto add = [](CameraRenderType type, float depth) {
        auto& other = SceneObject::Create("other").AddComponent<Camera>();
        other.renderType = type;
        other.depth = depth;
        return Ref<Camera>(&other);
    };
    const auto early = add(CameraRenderType::Base, -1), overlay = add(CameraRenderType::Overlay, -9);
    add(CameraRenderType::Overlay, 0);
    // A stack may only contain overlay cameras. The other entries must be ignored, and so must the overlay camera that
    // is in no stack.
    early->stack = {overlay, nullptr, early};
    RunFrames(1);
    EXPECT_TRUE(std::ranges::equal(Camera::RenderOrder(), std::vector<Ref<Camera>>{early, overlay, &camera}));
}

TEST_F(CameraTest, ShowsOneLevelOfDetailWithoutAllocating) {
    camera.fieldOfView = 90;
    auto& group = SceneObject::Create("tree").AddComponent<LODGroup>();
    MeshRenderer &fine = AddBox({}, &group.GetTransform()), &coarse = AddBox({}, &group.GetTransform());
    group.SetLODs({{0.2f, {&fine}}, {0.02f, {&coarse}}});
    group.GetTransform().SetLocalScale({2, 2, 2});
    // The group is 2 m high. With this field of view, the camera sees a height of 10 m at a distance of 5 m, and of 100
    // m at a distance of 50 m. So the group covers 20 % and 2 % of the image there.
    for (const auto& [distance, level] : {std::pair(4.9f, 0u), {5.1f, 1u}, {49, 1u}, {51, 2u}}) {
        group.GetTransform().SetPosition({0, 0, distance});
        RunFrames(1);
        EXPECT_TRUE(group.CurrentLevel() == level && fine.IsVisible() == (level == 0) &&
                    coarse.IsVisible() == (level == 1))
            << distance;
    }
    for (int i = 0; i < 50; ++i) AddBox({0, 0, i - 10.0f});
    RunFrames(2);
    EXPECT_EQ(AllocationsOf([&] { RunFrames(3); }), 0u);
    EXPECT_GT(camera.ShadowCasters().size(), camera.Visible().size())
        << "boxes outside of the view should cast shadows, too";
}

TEST_F(CameraTest, TrailAgesAndStopsEmitting) {
    auto& trail = SceneObject::Create("trail").AddComponent<TrailRenderer>();
    // The trail gets a new point every 0.1 s. So the last four points are younger than this.
    trail.time = 0.35f;
    for (float x = 1; x <= 10; ++x) {
        trail.GetTransform().SetPosition({x, 0, 0});
        RunFrames(1, 0.1f);
    }
    ASSERT_EQ(trail.PointCount(), 4u);
    EXPECT_TRUE(trail.WorldPoint(0).x == 10 && trail.WorldPoint(3).x == 7);

    // From now on, the trail gets no more points, and two of the four disappear.
    trail.emitting = false;
    trail.GetTransform().SetPosition({50, 0, 0});
    RunFrames(2, 0.1f);
    EXPECT_TRUE(trail.PointCount() == 2 && trail.WorldBounds().Max().x < 11);
}

}  // namespace Quillory
