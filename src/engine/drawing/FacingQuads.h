#pragma once

#include <span>

#include "engine/drawing/Eye.h"
#include "engine/render/MeshData.h"

namespace Quillory {

class ParticleSystemRenderer;
class PlanWriter;
class RibbonRenderer;
struct DebugLine;
struct DrawnParticle;

// Each adds triangles in the world to the plan, turned to the eye, and gives their range.

SubMesh AddRibbon(PlanWriter& writer, const RibbonRenderer& ribbon, const Eye& eye);
SubMesh AddParticles(PlanWriter& writer, const ParticleSystemRenderer& renderer,
                     std::span<const DrawnParticle> particles, const Eye& eye);
/// `pixel` is its width: at a metre from the eye, or everywhere for an orthographic one.
SubMesh AddDebugLines(PlanWriter& writer, std::span<const DebugLine> lines, const Eye& eye, float pixel);

}  // namespace Quillory
