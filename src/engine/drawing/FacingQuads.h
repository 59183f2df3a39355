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

// These functions add camera-facing triangles to the `FramePlan`, in world space, and return their index range.

/// Adds a line or trail as a row of quads, one between each pair of consecutive points.
SubMesh AddRibbon(PlanWriter& writer, const RibbonRenderer& ribbon, const Eye& eye);
/// Adds a quad for each particle.
SubMesh AddParticles(PlanWriter& writer, const ParticleSystemRenderer& renderer,
                     std::span<const DrawnParticle> particles, const Eye& eye);
/// Adds the lines to the `FramePlan` as triangles, and returns their range. `pixel` is the width of a pixel in metres.
/// In a perspective view, this is the width at a distance of one metre from the eye.
SubMesh AddDebugLines(PlanWriter& writer, std::span<const DebugLine> lines, const Eye& eye, float pixel);

}  // namespace Quillory
