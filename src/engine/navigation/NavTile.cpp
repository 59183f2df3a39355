#include "engine/navigation/NavTile.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMeshBuilder.h>

namespace Quillory {

namespace {

/// Detour stores indices in 16 bits, and reserves the highest bit in the indices of neighbours.
constexpr size_t kMaxVertices = 0xfffe, kMaxPolygons = 0x7fff;
constexpr uint16_t kNoIndex = 0xffff;
/// Maximum horizontal and vertical distance between a link's end and the mesh, in metres.
constexpr float kLinkRadius = 0.1f, kLinkHeight = 0.3f;
/// Distance in metres between the mesh and its bounds.
constexpr float kBoundsMargin = 1;
/// Number of 16-bit units along the longest side of the bounds. Slightly less than 65536, so that rounding can't exceed
/// the range.
constexpr float kUnitsPerSide = 65'000;
/// Detour allocates this many nodes for path searches. `NavTile::finder` only looks for the nearest polygons, which
/// needs none.
constexpr int kFinderNodes = 16;

/// The arrays from which Detour builds a tile.
struct TileLists {
    /// Converts the polygons and links of the tile to the format of Detour.
    explicit TileLists(const NavTile& tile) {
        AddVertices(tile);
        AddPolygons(tile.pieces.polygons);
        AddLinks(tile.data.links);
    }

    /// Vertices are stored as three 16-bit coordinates, measured from the lowest corner of the bounds.
    void AddVertices(const NavTile& tile) {
        for (const Vector3& vertex : tile.data.vertices) {
            const Vector3 steps = (vertex - tile.low) / tile.cell;
            for (const float value : {steps.x, steps.y, steps.z}) vertices.push_back(std::lround(value));
        }
    }

    /// A polygon consists of `kMaxCorners` vertices, followed by `kMaxCorners` neighbours. Unused entries are
    /// `kNoIndex`, and so is a missing neighbour, because -1 becomes 0xffff.
    void AddPolygons(const std::vector<NavPolygons::Polygon>& added) {
        for (const NavPolygons::Polygon& polygon : added) {
            const size_t start = polygons.size();
            polygons.resize(start + 2 * NavPolygons::kMaxCorners, kNoIndex);
            std::ranges::copy(polygon.corners, polygons.begin() + start);
            std::ranges::copy(polygon.neighbours, polygons.begin() + start + NavPolygons::kMaxCorners);
            // Bit n of the flags stands for area n, so that a path search can exclude areas. Ground that isn't walkable
            // has no flag, and is always excluded.
            areas.push_back(polygon.area);
            flags.push_back(polygon.area == kNotWalkableArea ? 0 : 1 << polygon.area);
        }
    }

    void AddLinks(const std::vector<NavLinkData>& links) {
        for (const NavLinkData& link : links) {
            linkEnds.insert(linkEnds.end(),
                            {link.start.x, link.start.y, link.start.z, link.end.x, link.end.y, link.end.z});
            linkWays.push_back(link.bothWays ? DT_OFFMESH_CON_BIDIR : 0);
            linkRadii.push_back(kLinkRadius);
            linkAreas.push_back(kJumpArea);
            linkFlags.push_back(1 << kJumpArea);
        }
    }

    /// Returns the parameters for Detour. They point to these arrays, so they are only valid as long as this object.
    dtNavMeshCreateParams Parameters(const NavTile& tile) const {
        dtNavMeshCreateParams parameters{};
        parameters.verts = vertices.data();
        parameters.vertCount = tile.data.vertices.size();
        parameters.polys = polygons.data();
        parameters.polyFlags = flags.data();
        parameters.polyAreas = areas.data();
        parameters.polyCount = areas.size();
        parameters.nvp = NavPolygons::kMaxCorners;
        parameters.offMeshConVerts = linkEnds.data();
        parameters.offMeshConRad = linkRadii.data();
        parameters.offMeshConFlags = linkFlags.data();
        parameters.offMeshConAreas = linkAreas.data();
        parameters.offMeshConDir = linkWays.data();
        parameters.offMeshConCount = linkWays.size();
        dtVcopy(parameters.bmin, Floats(tile.low));
        dtVcopy(parameters.bmax, Floats(tile.high));
        // Detour connects the end of a link to the mesh if their vertical distance is at most `walkableClimb`. Allow
        // one unit more, because the coordinates of the mesh are rounded.
        parameters.walkableClimb = kLinkHeight + tile.cell;
        parameters.cs = parameters.ch = tile.cell;
        parameters.buildBvTree = true;
        return parameters;
    }

    std::vector<uint16_t> vertices, polygons, flags, linkFlags;
    std::vector<uint8_t> areas, linkAreas, linkWays;
    std::vector<float> linkEnds, linkRadii;
};

}  // namespace

NavTile::NavTile(NavMeshData from) : data(std::move(from)), pieces(data) {
    // Detour stores each link as a polygon with two vertices.
    const size_t vertexCount = data.vertices.size() + 2 * data.links.size();
    const size_t polygonCount = pieces.polygons.size() + data.links.size();
    if (vertexCount > kMaxVertices || polygonCount > kMaxPolygons) throw Error("it has too many triangles");

    // The lists contain coordinates relative to the bounds.
    MeasureBounds();
    const TileLists lists(*this);
    dtNavMeshCreateParams parameters = lists.Parameters(*this);
    unsigned char* bytes = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&parameters, &bytes, &size)) throw Error("out of memory");
    if (dtStatusFailed(mesh.init(bytes, size, DT_TILE_FREE_DATA))) {
        dtFree(bytes);
        throw Error("out of memory");
    }

    // Restore the exact vertices, which come first in the tile, before those of the links. Detour only needs the
    // rounded ones to build its tree of bounding boxes.
    std::memcpy(OnlyTile().verts, data.vertices.data(), data.vertices.size() * sizeof(Vector3));
    first = mesh.getPolyRefBase(&OnlyTile());
    finder.init(&mesh, kFinderNodes);
    CheckLinks();
}

void NavTile::MeasureBounds() {
    low = high = data.vertices[0];
    for (const Vector3& vertex : data.vertices) {
        dtVmin(Floats(low), Floats(vertex));
        dtVmax(Floats(high), Floats(vertex));
    }
    low -= Vector3::One() * kBoundsMargin;
    high += Vector3::One() * kBoundsMargin;
    // Detour stores coordinates as 16-bit numbers. Use the smallest unit with which the longest side still fits.
    cell = std::max({high.x - low.x, high.y - low.y, high.z - low.z}) / kUnitsPerSide;
}

void NavTile::CheckLinks() const {
    // Our links are the last polygons of the tile. Detour has connected each of them to the ground polygon at its
    // start, and to the one at its end. If such a connection is missing, there is no ground.
    const dtMeshTile& tile = OnlyTile();
    size_t connectedEnds = 0;
    for (int i = tile.header->offMeshBase; i < tile.header->polyCount; ++i) {
        for (unsigned connection = tile.polys[i].firstLink; connection != DT_NULL_LINK;
             connection = tile.links[connection].next) {
            ++connectedEnds;
        }
    }
    if (connectedEnds != 2 * data.links.size()) throw Error("a link ends off the mesh");
}

dtQueryFilter ToDetour(const NavFilter& filter) {
    dtQueryFilter result;
    result.setIncludeFlags(static_cast<uint16_t>(filter.areas));
    // Each cost must be at least 1. Otherwise, the search would overestimate the remaining cost, and could miss the
    // cheapest path.
    for (int area = 0; area < kNavAreaCount; ++area)
        result.setAreaCost(area, std::min(1e6f, std::max(1.0f, filter.costs[area])));
    return result;
}

}  // namespace Quillory
