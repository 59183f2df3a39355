#include <benchmark/benchmark.h>

#include "Timing.h"
#include "battle/pve/skills/HitJobs.h"
#include "engine/base/Runtime.h"
#include "engine/jobs/Jobs.h"
#include "engine/math/Random.h"

namespace Quillory {

namespace {

/// 128 missiles among 300 monsters, in an area of 40 by 40 metres.
struct MissileField {
    MissileField() {
        RandomSequence random;
        const auto somewhere = [&](float y) {
            return Vector3{random.Range(-20.0f, 20.0f), y, random.Range(-20.0f, 20.0f)};
        };
        for (int i = 0; i < 300; ++i) positions.push_back(somewhere(0));
        agents.assign(positions.size(), {.Radius = 0.45f, .Height = 1.2f});
        for (uint32_t i = 0; i < 128; ++i)
            bullets.push_back({.radius = 0.4f, .explosive_radius = 1.2f, .pos = somewhere(1), .idx = i});
    }

    /// Counts the hits with `HitJobs`, as the game does. Copies the input first, because the game has to do that, too.
    size_t RunJobs(HitJobs& jobs) const {
        jobs.Clear();
        jobs.Positions = positions;
        jobs.Agents = agents;
        jobs.AddSkill(1).bullets = bullets;
        jobs.filters.push_back({.eCheckType = PVESkillCheckType::BulletCollisionCheck, .skillId = 1});
        jobs.filters.push_back({.eCheckType = PVESkillCheckType::BulletDamageCheck, .skillId = 1});
        jobs.Schedule(positions.size() / 8);
        jobs.Complete();
        return jobs.HitsOf(1).size();
    }

    /// Counts the hits without `HitJobs`, in a plain loop that calculates one distance for each pair of a missile and a
    /// monster.
    size_t BareLoop() const {
        size_t hits = 0;
        for (const PVE2BulletJobData& bullet : bullets) {
            // A missile explodes if it touches a monster, and then hits all monsters within its explosion radius.
            bool explodes = false;
            size_t withinExplosion = 0;
            for (size_t i = 0; i < positions.size(); ++i) {
                const float distance = Distance(bullet.pos, positions[i] + Vector3{0, agents[i].Height, 0});
                explodes |= distance < agents[i].Radius + bullet.radius;
                withinExplosion += distance <= agents[i].Radius + bullet.explosive_radius;
            }
            if (explodes) hits += withinExplosion;
        }
        return hits;
    }

    std::vector<Vector3> positions;
    std::vector<MassAgentData> agents;
    std::vector<PVE2BulletJobData> bullets;
};

/// Compares finding the hits of 128 missiles with `HitJobs`, with and without threads, to doing so in a plain loop.
void FindSkillHits(benchmark::State& state) {
    const MissileField field;
    HitJobs jobs;
    const auto runJobs = [&] { benchmark::DoNotOptimize(field.RunJobs(jobs)); };
    const auto runLoop = [&] { benchmark::DoNotOptimize(field.BareLoop()); };
    for (auto _ : state) {
        if (field.RunJobs(jobs) != field.BareLoop()) return state.SkipWithError("the numbers of hits differ");
        for (const bool threads : {false, true}) {
            Jobs::UseThreads(threads);
            const double ratio = SecondsOf(runJobs, 500) / SecondsOf(runLoop, 500);
            state.counters[threads ? "with threads" : "one thread"] = ratio;
        }
    }
    Runtime::Reset();
}

BENCHMARK(FindSkillHits)->Iterations(1);

}  // namespace

}  // namespace Quillory
