#include "engine/render/DebugDraw.h"

#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct DebugLines : Tracked {
    DebugLines() { FrameLoop::Add(FrameStage::Devices, Bind<&DebugLines::DropOld>(this)); }
    void DropOld() {
        std::erase_if(lines, [now = Time::Now()](const DebugLine& line) { return !(line.until > now); });
    }

    std::vector<DebugLine> lines;
};

struct DebugSeries {
    DebugGraph::Series all;
};

}  // namespace

void DebugDraw::Line(const Vector3& from, const Vector3& to, const Color& color, float seconds) {
    auto& lines = Runtime::State<DebugLines>().lines;
    if (lines.size() < kMaxLines && from.Finite() && to.Finite())
        lines.push_back({from, to, color, Time::Now() + seconds});
}

void DebugDraw::Ray(const Vector3& from, const Vector3& direction, const Color& color, float seconds) {
    Line(from, from + direction, color, seconds);
}

void DebugDraw::Box(const Bounds& box, const Quaternion& rotation, const Color& color, float seconds) {
    // Each corner has a number from 0 to 7. Its bits select the side of the box on each axis, so the corners of an edge
    // differ in one bit.
    const auto corner = [&](int bits) {
        const Vector3 side{bits & 1 ? 1.0f : -1.0f, bits & 2 ? 1.0f : -1.0f, bits & 4 ? 1.0f : -1.0f};
        return box.center + rotation * Scale(box.extents, side);
    };
    for (int bits = 0; bits < 8; ++bits) {
        for (const int axis : {1, 2, 4}) {
            if (!(bits & axis)) Line(corner(bits), corner(bits | axis), color, seconds);
        }
    }
}

void DebugDraw::Circle(const Vector3& center, const Vector3& normal, float radius, const Color& color, float seconds) {
    constexpr int kSides = 24;
    const Quaternion facing = Quaternion::LookRotation(normal);
    const auto point = [&](int side) {
        const float angle = 2 * kPi * side / kSides;
        return center + facing * Vector3{std::cos(angle), std::sin(angle), 0} * radius;
    };
    for (int side = 0; side < kSides; ++side) Line(point(side), point(side + 1), color, seconds);
}

void DebugDraw::Sphere(const Vector3& center, float radius, const Color& color, float seconds) {
    for (const Vector3& axis : {Vector3::Right(), Vector3::Up(), Vector3::Forward()})
        Circle(center, axis, radius, color, seconds);
}

std::span<const DebugLine> DebugDraw::Lines() {
    return Runtime::State<DebugLines>().lines;
}

void DebugGraph::Log(std::string_view name, const Vector3& value) {
    Series& all = Runtime::State<DebugSeries>().all;
    auto found = all.find(name);
    if (found == all.end()) found = all.emplace(name, std::vector<Vector3>()).first;
    if (found->second.size() == kMaxValues) found->second.erase(found->second.begin());
    found->second.push_back(value);
}

const DebugGraph::Series& DebugGraph::All() {
    return Runtime::State<DebugSeries>().all;
}

}  // namespace Quillory
