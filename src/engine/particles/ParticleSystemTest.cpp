#include "engine/particles/ParticleSystem.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

namespace {

struct ParticleWatcher final : Component, ParticleListener {
    void OnParticleUpdateJob(std::span<Particle> particles) override {
        if (job) job(particles);
    }
    void OnParticleCollision(SceneObject& other) override {
        ++calls;
        GetComponent<ParticleSystem>()->GetCollisionEvents(other, hits);
        if (destroys) Object().DestroyImmediate();
    }
    void OnParticleTrigger() override { entered += GetComponent<ParticleSystem>()->Entered().size(); }

    Delegate<void(std::span<Particle>)> job;
    std::vector<ParticleCollisionEvent> hits;
    size_t calls = 0, entered = 0;
    bool destroys = false;
};

}  // namespace

class ParticleSystemTest : public GameTest {
protected:
    static ParticleSystem* Make(const std::string& fields) {
        const auto prefab = ObjectTemplate::Parse(
            R"({"name": "Fx", "components": [{"class": "ParticleSystem", )" + fields + "}]}", "fx");
        return prefab ? prefab->Instantiate().GetComponent<ParticleSystem>() : nullptr;
    }
    static std::vector<DrawnParticle> DrawnParticles(const ParticleSystem& system) {
        std::vector<DrawnParticle> drawn;
        system.AppendDrawn(drawn);
        return drawn;
    }
    /// Runs frames of a quarter of a second.
    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds * 4), 0.25f); }
    /// Adds a wall 0.1 m thick that faces the origin.
    static BoxCollider& AddWall(float z, bool trigger) {
        auto& wall = SceneObject::Create("wall").AddComponent<BoxCollider>();
        wall.SetBox({0, 0, z}, {10, 10, 0.1f});
        wall.SetTrigger(trigger);
        return wall;
    }
};

TEST_F(ParticleSystemTest, EmitsTheSameAtEveryFrameRate) {
    for (const int frames : {8, 20, 64, 1000}) {
        ParticleSystem& system =
            *Make(R"("main": {"duration": 0.5, "loop": true, "startDelay": 0.1, "startLifetime": 9},
            "emission": {"rate": 41, "bursts": [{"time": 0.05, "count": 100, "cycles": 2, "interval": 0.25}]})");
        RunFrames(frames, 2.0f / frames);
        // In 1.9 s, the system emits 77 particles at its rate of 41 per second. In addition, it emits two bursts of 100
        // particles in each of the four cycles.
        EXPECT_EQ(system.ParticleCount(), 77u + 800) << frames;
        // The first one was due after 1/41 s. Since then, it has moved at the default speed of 1 m/s.
        EXPECT_NEAR(system.Particles()[0].position.z, 1.9f - 1.0f / 41, 0.002f);
    }
}

TEST_F(ParticleSystemTest, StopsAfterLastParticleHasDied) {
    ParticleSystem& system =
        *Make(R"("main": {"duration": 0.25, "startLifetime": 0.9}, "emission": {"bursts": [{"count": 5}]})");
    ParticleSystem& child = *Make(R"("main": {"playOnAwake": false, "loop": true}, "emission": {"rate": 10})");
    child.GetTransform().SetParent(&system.GetTransform());
    // After 0.75 s, the system has stopped emitting, but its particles live for 0.9 s.
    RunSeconds(0.75f);
    EXPECT_TRUE(system.IsPlaying());
    EXPECT_FALSE(system.IsEmitting());
    EXPECT_TRUE(child.IsStopped()) << "it doesn't start on its own";
    system.Pause();
    RunSeconds(2.25f);
    EXPECT_FALSE(system.IsPlaying());
    EXPECT_FALSE(system.IsStopped()) << "during a pause, the particles must not age";
    system.Play();
    RunSeconds(0.5f);
    EXPECT_TRUE(system.IsStopped());

    // `Play` has also started the child, which loops. `Stop` only ends its emission.
    system.Stop();
    EXPECT_TRUE(child.IsPlaying());
    system.Clear();
    EXPECT_TRUE(child.IsStopped()) << "there are no particles left";

    system.Play(/*withChildren=*/false);
    RunFrames(1);
    system.Object().SetActive(false);
    EXPECT_TRUE(system.IsStopped());
}

class ParticleSpaceTest : public ParticleSystemTest {
protected:
    /// Creates a system at x = 1 that emits along the x axis, with particles that live for two seconds. Emits a
    /// particle, lets it fly for one second, and then moves the system to z = 7.
    ParticleSystem& EmitAndMove(SimulationSpace space) {
        ParticleSystem& system =
            *Make(R"("main": {"gravity": 1, "startSpeed": 2, "startLifetime": 2, "startColor": [1, 0, 0, 0.5]},
            "sizeOverLifetime": {"size": {"curve": [[0, 1], [1, 0]]}},
            "colorOverLifetime": {"color": {"gradient": [[0, [1, 1, 1, 1]], [1, [1, 1, 1, 0]]]}})");
        system.main.space = space;
        system.main.customSpace = &custom;
        system.GetTransform().SetLocalPose({1, 0, 0}, Quaternion::Euler(0, 90, 45), {kScale, kScale, kScale});
        system.Emit(1);
        RunFrames(200, 0.005f);
        system.GetTransform().SetPosition({1, 0, 7});
        return system;
    }
    Vector3 PositionAfterMove(SimulationSpace space) { return DrawnParticles(EmitAndMove(space)).at(0).position; }

    ParticleSpaceTest() { custom.SetLocalPose({5, 5, 5}, Quaternion::Euler(10, 20, 30), {3, 3, 3}); }

    static constexpr float kScale = 2;
    Transform& custom = SceneObject::Create("custom").GetTransform();
};

TEST_F(ParticleSpaceTest, FallsDownInEverySpaceButFollowsSystemOnlyInLocalSpace) {
    const float x = 1 + 2 * kScale, y = Physics::Gravity().y / 2;
    EXPECT_LT(Distance(PositionAfterMove(SimulationSpace::Local), {x, y, 7}), 0.04f);
    EXPECT_LT(Distance(PositionAfterMove(SimulationSpace::World), {x, y, 0}), 0.04f);
    EXPECT_LT(Distance(PositionAfterMove(SimulationSpace::Custom), {x, y, 0}), 0.04f);
}

TEST_F(ParticleSpaceTest, ShrinksAndFadesInEverySpace) {
    for (const auto space : {SimulationSpace::Local, SimulationSpace::World, SimulationSpace::Custom}) {
        ParticleSystem& system = EmitAndMove(space);
        const DrawnParticle seen = DrawnParticles(system).at(0);
        EXPECT_NEAR(seen.size.x, kScale / 2, 1e-3f) << "should have shrunk to half its size";
        EXPECT_NEAR(seen.color.a, 0.5f / 2, 1e-3f) << "should have lost half its opacity";
        const Bounds bounds = system.Object().AddComponent<ParticleSystemRenderer>().WorldBounds();
        EXPECT_TRUE(bounds.Contains(seen.position + seen.size / 2) && bounds.extents.x < 3);
    }
}

TEST_F(ParticleSystemTest, RepeatsWithSameSeedUpToMaximum) {
    for (const std::string shape : {"sphere", "hemisphere", "cone", "circle", "box"}) {
        const std::string fields =
            R"("main": {"autoSeed": false, "seed": 7}, "shape": {"radius": 2, "kind": ")" + shape + "\"}";
        ParticleSystem &system = *Make(fields), &twin = *Make(fields);
        constexpr int kDefaultMaxParticles = 1000;
        system.Emit(INT32_MAX);
        twin.Emit(kDefaultMaxParticles);
        ASSERT_EQ(system.ParticleCount(), size_t{kDefaultMaxParticles}) << shape;
        EXPECT_EQ(system.Particles().back().position, twin.Particles().back().position) << shape;
    }
}

TEST_F(ParticleSystemTest, FillsShapeEvenly) {
    const struct {
        const char* shape;
        /// Expected median and maximum distance from the centre, and the largest angle between a particle's velocity
        /// and the z axis.
        float median, farthest, widestAngle;
    } cases[] = {// Half of a sphere's volume, or of a circle's area, is inside the median distance.
                 {R"("kind": "sphere", "radius": 2)", 2 * std::cbrt(0.5f), 2, 180},
                 {R"("kind": "hemisphere", "radius": 2, "thickness": 0)", 2, 2, 90},
                 {R"("kind": "cone", "radius": 2, "angle": 30)", 2 * std::sqrt(0.5f), 2, 30},
                 {R"("kind": "circle", "radius": 2)", 2 * std::sqrt(0.5f), 2, 90},
                 {R"("kind": "box", "scale": [4, 0, 0])", 1, 2, 0}};
    for (const auto& test : cases) {
        ParticleSystem& system =
            *Make(std::string(R"("main": {"autoSeed": false, "seed": 7}, "shape": {)") + test.shape + "}");
        system.Emit(1000);
        std::vector<float> distances;
        float widest = 0;
        for (const Particle& particle : system.Particles()) {
            distances.push_back(particle.position.Length());
            widest = std::max(widest, Angle(particle.velocity, Vector3::Forward()));
        }
        std::ranges::sort(distances);
        EXPECT_NEAR(distances.at(500), test.median, 0.08f) << test.shape;
        EXPECT_NEAR(distances.back(), test.farthest, 0.02f) << test.shape;
        EXPECT_NEAR(widest, test.widestAngle, 8) << test.shape;
    }
}

TEST_F(ParticleSystemTest, AppliesStartValuesAndChangesByListener) {
    ParticleSystem& system =
        *Make(R"("main": {"playOnAwake": false, "space": "world"}, "shape": {"position": [0, 3, 0]})");
    system.Object().AddComponent<ParticleWatcher>().job = [](std::span<Particle> particles) {
        for (Particle& particle : particles) particle.velocity.x = float(particle.randomSeed);
    };

    // Emit three particles: one with a short life, one that starts at the given position, and one that also adds the
    // position of the shape.
    EmitParams params{.position = Vector3{0, 1, 0}, .velocity = Vector3(), .startLifetime = 0.1f, .randomSeed = 4};
    system.Emit(1, params);
    params.startLifetime = 5;
    system.Emit(1, params);
    params.applyShapeToPosition = true;
    system.Emit(1, params);
    RunSeconds(0.5f);
    ASSERT_EQ(system.ParticleCount(), 2u) << "the first particle only lives for 0.1 s";
    // In the first of the two frames, the listener sets the speed to the seed. In the second one, the particles move.
    constexpr float kFrame = 0.25f;
    const float movedX = float(*params.randomSeed) * kFrame;
    EXPECT_EQ(system.Particles()[0].position, (Vector3{movedX, 1, 0}));
    EXPECT_EQ(system.Particles()[1].position, (Vector3{movedX, 1 + 3, 0})) << "the position of the shape must be added";
}

TEST_F(ParticleSystemTest, BouncesOffSolidWalls) {
    AddWall(5, /*trigger=*/false);
    AddWall(1, /*trigger=*/true);
    ParticleSystem& system = *Make(R"("main": {"startSpeed": 40, "startSize": 0.1, "startLifetime": 5},
        "collision": {"enabled": true, "bounce": 0.01})");
    const auto& watcher = system.Object().AddComponent<ParticleWatcher>();
    system.Emit(3);
    RunFrames(10);
    EXPECT_EQ(watcher.calls, 1u) << "three hits on the same object should be reported with one call";
    ASSERT_EQ(watcher.hits.size(), 3u);
    EXPECT_NEAR(watcher.hits[0].intersection.z, 5 - 0.1f / 2, 0.01f) << "should hit the front of the solid wall";
    EXPECT_NEAR(watcher.hits[0].normal.z, -1, 0.01f);
    EXPECT_NEAR(system.Particles()[0].velocity.z, -40 * 0.01f, 0.01f) << "should keep a hundredth of the speed";
}

TEST_F(ParticleSystemTest, EntersItsOwnTriggersOnce) {
    AddWall(1, /*trigger=*/true);
    ParticleSystem& system = *Make(R"("main": {"startSpeed": 40, "startLifetime": 5}, "trigger": {"enabled": true})");
    // Of the two triggers, only this one belongs to the system. Any slot of its list may be used.
    system.trigger.SetCollider(/*slot=*/3, &AddWall(2, /*trigger=*/true));
    const auto& watcher = system.Object().AddComponent<ParticleWatcher>();
    system.Emit(3);
    RunFrames(10);
    EXPECT_EQ(watcher.entered, 3u);
}

TEST_F(ParticleSystemTest, CollisionListenerMayDestroySystem) {
    AddWall(5, /*trigger=*/false);
    ParticleSystem& system = *Make(R"("main": {"startSpeed": 40, "startLifetime": 5}, "collision": {"enabled": true})");
    system.Object().AddComponent<ParticleWatcher>().destroys = true;
    const Ref<ParticleSystem> doomed = &system;
    system.Emit(3);
    RunFrames(10);
    EXPECT_FALSE(doomed);
}

TEST_F(ParticleSystemTest, TenThousandParticlesDontAllocate) {
    ParticleSystem& system =
        *Make(R"("main": {"loop": true, "maxParticles": 20000, "gravity": 1}, "emission": {"rate": 10100},
        "shape": {"kind": "cone"}, "velocityOverLifetime": {"x": [0, 1]})");
    EXPECT_GT(AllocationsOf([&] { RunFrames(40); }), 0u);
    EXPECT_EQ(AllocationsOf([&] { RunFrames(20); }), 0u);
    EXPECT_GE(system.ParticleCount(), 10'000u);
}

TEST_F(ParticleSystemTest, SurvivesHostileSettings) {
    // Damage valid settings in many ways. The system must either be rejected, or run without invalid positions.
    AddWall(0.1f, /*trigger=*/false);
    for (const std::string& fields :
         MutationsOf(R"("main": {"duration": 0.05, "loop": true, "startDelay": 0, "startLifetime": 1,
        "startSpeed": [1, 2], "startSize": 1, "gravity": 1, "drag": 1, "maxParticles": 9, "simulationSpeed": 1},
        "emission": {"rate": 50, "bursts": [{"time": 0, "count": 2, "cycles": 0, "interval": 0.01}]},
        "shape": {"kind": "cone", "radius": 1, "angle": 5}, "collision": {"enabled": true, "bounce": 1, "lifetimeLoss": 0.5} )")) {
        ParticleSystem* system = Make(fields);
        if (!system) continue;
        RunFrames(4);
        for (const DrawnParticle& seen : DrawnParticles(*system)) EXPECT_TRUE(seen.position.Finite()) << fields;
        system->Object().DestroyImmediate();
    }
    EXPECT_FALSE(TakeErrors().empty()) << "some of the settings should be reported as malformed";
}

}  // namespace Quillory
