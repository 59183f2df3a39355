#include "AmbientOcclusion.h"

#include <algorithm>

namespace Quillory {

AmbientOcclusion::AmbientOcclusion(std::span<const ModelShape> shapes, float reach, bool floor)
    : mReach(reach), mFloor(floor) {
    constexpr float kMaxCellsAcross = 64;
    for (const ModelShape& shape : shapes) {
        Bounds bounds = shape.GetBounds();
        // `Expand` adds half of this on each side. `Apply` measures distances of up to `reach` from points that are up
        // to `reach` away from a surface.
        bounds.Expand(4 * reach);
        mCellSize = std::max({mCellSize, 4 * reach, bounds.Size().Length() / kMaxCellsAcross});
        const bool blocks =
            shape.dropLevel > 0 && shape.glow == 0 && shape.hole == 0 && shape.kind != ModelShape::Kind::Tile;
        if (blocks && reach > 0) mOccluders.push_back({&shape, bounds, shape.toModel.Inverse()});
    }
    for (const Occluder& blocker : mOccluders) {
        for (const Cell& cell : CellsOf(blocker.bounds)) mCells[cell].push_back(&blocker);
    }
}

std::vector<AmbientOcclusion::Cell> AmbientOcclusion::CellsOf(const Bounds& bounds) const {
    const auto cell = [&](float metres) { return ToInt(std::clamp(std::floor(metres / mCellSize), -1e6f, 1e6f)); };
    const Vector3 low = bounds.Min(), high = bounds.Max();
    std::vector<Cell> cells;
    for (int x = cell(low.x); x <= cell(high.x); ++x) {
        for (int z = cell(low.z); z <= cell(high.z); ++z) cells.emplace_back(x, z);
    }
    return cells;
}

std::vector<const AmbientOcclusion::Occluder*> AmbientOcclusion::Neighbours(const ModelShape& shape) const {
    // Limits the work if thousands of shapes are in one place.
    constexpr size_t kMaxBlockers = 128;
    std::vector<const Occluder*> found;
    if (mOccluders.empty()) return found;
    const Bounds bounds = shape.GetBounds();
    for (const Cell& cell : CellsOf(bounds)) {
        const auto blockers = mCells.find(cell);
        if (blockers == mCells.end()) continue;
        for (const Occluder* blocker : blockers->second) {
            if (blocker->shape == &shape || !blocker->bounds.Intersects(bounds)) continue;
            if (std::ranges::find(found, blocker) == found.end()) found.push_back(blocker);
            if (found.size() == kMaxBlockers) return found;
        }
    }
    return found;
}

float AmbientOcclusion::Occluder::DistanceTo(const Vector3& point) const {
    const Vector3 local = fromModel.MultiplyPoint3x4(point);
    // The shape's width at the height of the point, relative to the bottom.
    const float width = std::max(0.01f, Lerp(1, shape->taper, (local.y / shape->half.y + 1) / 2));
    const Vector3 half{shape->half.x * width, shape->half.y, shape->half.z * width};
    const Vector3 share{local.x / half.x, local.y / half.y, local.z / half.z};
    if (shape->kind == ModelShape::Kind::Ball) {
        const float length = share.Length();
        return length > 0 ? local.Length() * (1 - 1 / length) : -half.y;
    }
    // How far the point is outside the shape along each axis. Negative inside.
    Vector3 beyond = Abs(local) - half;
    if (shape->kind == ModelShape::Kind::Cylinder) {
        const float length = std::hypot(share.x, share.z);
        beyond.x = length > 0 ? std::hypot(local.x, local.z) * (1 - 1 / length) : -half.x;
        beyond.z = std::min(beyond.x, 0.0f);
    } else if (shape->kind == ModelShape::Kind::Ramp) {
        beyond.y = std::max(-half.y - local.y, Dot(local, Vector3{0, half.z, -half.y}.Normalized()));
    }
    return Max(beyond, {}).Length() + std::min(std::max({beyond.x, beyond.y, beyond.z}), 0.0f);
}

void AmbientOcclusion::Apply(const ModelShape& shape, MeshData& mesh, size_t first) const {
    constexpr float kMaxShade = 0.7f;
    if (mReach == 0) return;
    const std::vector<const Occluder*> neighbours = Neighbours(shape);
    for (size_t i = first; i < mesh.vertices.size(); ++i) {
        // Measure the free space around two points in front of the vertex. If another shape is closer to a point than
        // the vertex itself, it darkens the vertex.
        const Vector3& vertex = mesh.vertices[i];
        float occlusion = 0;
        for (const float distance : {0.35f * mReach, mReach}) {
            const Vector3 probe = vertex + mesh.normals[i] * distance;
            float freeDistance = mFloor && vertex.y > -0.01f ? std::min(distance, probe.y) : distance;
            for (const Occluder* blocker : neighbours) {
                if (freeDistance > 0 && blocker->bounds.Contains(probe))
                    freeDistance = std::min(freeDistance, blocker->DistanceTo(probe));
            }
            occlusion += Clamp01(1 - freeDistance / distance) / 2;
        }
        mesh.colors[i].a = uint8_t(255.5f - 255 * kMaxShade * occlusion);
    }
}

}  // namespace Quillory
