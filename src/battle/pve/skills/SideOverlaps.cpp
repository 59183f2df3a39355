/*
 * Finds which probes of one side overlap boxes of the other side, using one octree per side.
 * `ClearIfSceneIsReady` must succeed before boxes and probes are added for a step, and `Check`
 * comes last.
 */
#include "battle/pve/skills/SideOverlaps.h"

#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/Transform.h"
#include "engine/scenery/MeshCombiner.h"

namespace Quillory {

void BulletWithstandCheckJobSingle::Execute(size_t i) const {
    results[i].clear();
    ocTree.Query(bullets[i].posBound, BulletWithstandAABBCollector{results[i]});
}

// Doesn't clear the list first, unlike the job above. Probes whose ID has no list are skipped.
void BulletWithstandCheckJob::Execute(size_t i) const {
    const auto list = results.find(bullets[i].id);
    if (list != results.end()) ocTree.Query(bullets[i].posBound, BulletWithstandAABBCollector{list->second});
}

bool SideOverlaps::ClearIfSceneIsReady() {
    const auto* scene = GetSceneComponent<SceneComponent>();
    const MeshCombiner* meshes = scene ? scene->m_kMCSRootComp.Get() : nullptr;
    // The trees take their bounds from the combined meshes, so these must be done. Otherwise the
    // old boxes and probes stay.
    if (!meshes || !meshes->IsDone()) return false;
    for (Boxes& side : mSides) {
        side.tree.Reset(meshes->GetBounds());
        side.probes.clear();
    }
    return true;
}

std::span<const std::vector<int32_t>> SideOverlaps::Check(Side side) {
    const std::vector<OverlapProbe>& probes = mSides[side].probes;
    const BoxOctree& otherTree = mSides[side == Role ? Monster : Role].tree;
    // The result is empty here even if there are probes, so check its size before indexing it by
    // probe.
    if (otherTree.Count() == 0) return {};
    // Never shrinks. After 5 probes and then 3, the last 2 lists are stale, so only the first 3
    // are returned. The next call overwrites them.
    mFound.resize(std::max(mFound.size(), probes.size()));
    const BulletWithstandCheckJobSingle job{probes, otherTree, mFound};
    Jobs::ParallelFor(probes.size(), AgentPerJob, [&](size_t i) { job.Execute(i); });
    return std::span(mFound).first(probes.size());
}

void SideOverlaps::_drawDebugCube(const Bounds& box, const Color& color, float seconds) {
    DebugDraw::Box(box, {}, color, seconds);
}

void SideOverlaps::_drawDebugCube(const Transform& at, const Vector3& size, const Color& color, float seconds) {
    DebugDraw::Box(Bounds::OfSize(at.Position(), size), at.Rotation(), color, seconds);
}

}  // namespace Quillory
