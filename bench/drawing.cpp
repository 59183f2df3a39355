#include <benchmark/benchmark.h>
#include <cstdlib>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/device/gl/GlDevice.h"
#include "engine/device/window/DesktopWindow.h"
#include "engine/drawing/FrameBuilder.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

/// Creates a ball with a diameter of one metre and `2 * rings * rings` triangles. The rings are distributed evenly over
/// the bones.
std::shared_ptr<Mesh> Ball(int rings, int bones) {
    MeshData data;
    for (int ring = 0; ring <= rings; ++ring) {
        for (int step = 0; step <= rings; ++step) {
            const float latitude = 180.0f * ring / rings - 90, longitude = 360.0f * step / rings;
            const Vector3 normal = Quaternion::Euler(latitude, longitude, 0) * Vector3::Forward();
            const auto vertex = uint32_t(data.vertices.size());
            data.vertices.push_back(normal / 2);
            data.normals.push_back(normal);
            if (bones) data.boneWeights.push_back({{uint16_t(ring * (bones - 1) / rings)}});

            // Connect this vertex with its neighbours on this ring and the next one, by two triangles.
            const bool hasNeighbours = ring < rings && step < rings;
            if (!hasNeighbours) continue;
            const uint32_t onNextRing = vertex + rings + 1;
            data.indices.insert(data.indices.end(),
                                {vertex, onNextRing, vertex + 1, vertex + 1, onNextRing, onNextRing + 1});
        }
    }
    data.bindPoses.resize(bones);
    return std::make_shared<Mesh>(std::move(data));
}

void AddActor(const std::shared_ptr<Mesh>& mesh, const std::shared_ptr<Material>& material, const Vector3& place,
              bool shadow) {
    auto& actor = SceneObject::Create("actor").AddComponent<SkinnedMeshRenderer>();
    actor.mesh = mesh;
    actor.materials = {material};
    actor.bones.assign(mesh->Data().bindPoses.size(), &actor.GetTransform());
    actor.shadowCastingMode = shadow ? ShadowCastingMode::On : ShadowCastingMode::Off;
    actor.GetTransform().SetPosition(place);
}

/// Returns the template of a panel on the HUD, at a position relative to the middle of the screen.
std::string HudPanel(int x, int y) {
    return R"({"rect": {"size": [140, 60], "at": [)" + std::to_string(x) + ", " + std::to_string(y) +
           R"(]}, "Image": {"color": "#1c224488"},
           "children": [{"rect": "fill", "Text": {"text": "760 / 1000", "fontSize": 24, "outline": 2}}]})";
}

/// Creates an arena of 42,000 triangles, four outlined heroes of 6,700 triangles each, the monsters, particles and a
/// HUD.
void MakeBattle(int monsters, int particles) {
    // The HUD has eight canvases with two panels each, one at the bottom and one at the top.
    std::string hud;
    for (int x = -570; x < 630; x += 150) {
        hud += R"(, {"Canvas": {}, "children": [)" + HudPanel(x, -300) + "," + HudPanel(x + 75, 300) + "]}";
    }
    ObjectTemplate::Parse(R"({"children": [
        {"tag": "MainCamera", "position": [0, 2.6, -5], "rotation": [10, 0, 0], "Camera": {}},
        {"rotation": [45, 40, 0], "Light": {}},
        {"position": [0, -0.5, 20], "scale": [80, 1, 80], "MeshRenderer": {"mesh": "Builtin/Box"}},
        {"position": [0, 1, 12], "ParticleSystemRenderer": {}, "ParticleSystem": {"shape": {"kind": "sphere"},
         "main": {"loop": true, "startSize": 0.2, "startSpeed": 5, "maxParticles": 5000},
         "emission": {"rate": )" +
                              std::to_string(particles) + "}}}" + hud + "]}",
                          "battle")
        ->Instantiate();

    const auto prop = Ball(23, 0);
    for (int i = 0; i < 40; ++i) {
        auto& renderer = SceneObject::Create("prop").AddComponent<MeshRenderer>();
        renderer.mesh = prop;
        renderer.GetTransform().SetPosition({float(i % 10) * 5 - 22, 2, float(26 + i / 10 * 4)});
        renderer.GetTransform().SetLocalScale({4, 8, 4});
    }

    const auto plain = std::make_shared<Material>("Quillory/Lit");
    plain->EnableKeyword("_RIM");
    const auto outlined = std::make_shared<Material>(*plain);
    outlined->EnableKeyword("_OUTLINE");
    const auto hero = Ball(58, 16);
    for (int i = 0; i < 4; ++i) AddActor(hero, outlined, {float(i) * 2 - 3, 1, float(i % 2)}, /*shadow=*/true);

    // The monsters stand in rows of 20. Those further away have fewer triangles.
    const std::shared_ptr<Mesh> fine = Ball(20, 5), medium = Ball(9, 5), coarse = Ball(7, 5);
    for (int i = 0; i < monsters; ++i) {
        const int row = i / 20;
        const Vector3 position{float(i % 20) - 10, 0.5f, 8 + float(row) * 1.1f};
        AddActor(row < 1 ? fine : row < 5 ? medium : coarse, plain, position, /*shadow=*/false);
    }
}

}  // namespace

/// Compares rendering a whole frame at the lowest quality to submitting only its draw calls. The frame includes
/// culling, sorting, bones, particles and batching. The graphics driver accepts the draw calls but draws nothing.
static void Drawing(benchmark::State& state) {
    ::setenv("GALLIUM_NOOP", "1", 1);
    DesktopWindow window(DesktopWindow::Kind::Offscreen, {1280, 720});
    {
        GlDevice device;
        FrameBuilder builder;
        Screen::SetResolution(0, 640);
        ShaderGlobals::Current().maximumLOD = 100;
        MakeBattle(int(state.range(0)), int(state.range(1)));
        // Give the particle system time to emit particles.
        for (int frame = 0; frame < 40; ++frame) FrameLoop::RunFrame(1.0f / 30);

        const FramePlan* plan = nullptr;
        const auto prepare = [&] {
            FrameLoop::RunFrame(1.0f / 30);
            plan = &builder.Frame();
        };
        const auto submit = [&] {
            device.Run(*plan);
            device.Present(builder.ScreenTarget(), 1280, 720);
            device.Finish();
        };
        const auto renderFrame = [&] {
            prepare();
            submit();
        };

        double frameTime = 1e9, submitTime = 1e9;
        for (auto _ : state) {
            frameTime = std::min(frameTime, SecondsOf(renderFrame));
            submitTime = std::min(submitTime, SecondsOf(submit));
        }
        double triangles = 0;
        for (const PlannedDraw& draw : plan->draws) triangles += draw.range.count / 3 * draw.instanceCount;
        state.counters["frame"] = frameTime / submitTime;
        state.counters["planning"] = SecondsOf(prepare, 20) / submitTime;
        state.counters["triangles"] = triangles;
        FrameLoop::Shutdown();
    }
    Runtime::Reset();
}
BENCHMARK(Drawing)->Args({300, 3000})->Args({0, 700})->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
