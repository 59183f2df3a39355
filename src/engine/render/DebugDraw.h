#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "engine/math/Bounds.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

struct DebugLine {
    Vector3 from, to;
    Color color;
    /// Scaled time at which the line disappears.
    double until;
};

/// Draws debug lines in the scene. A line is visible in the current frame, and then for `seconds` of scaled time.
class DebugDraw {
public:
    /// Lines beyond this number are dropped.
    static constexpr size_t kMaxLines = 65536;

    static void Line(const Vector3& from, const Vector3& to, const Color& color = Color::White(), float seconds = 0);
    static void Ray(const Vector3& from, const Vector3& direction, const Color& color = Color::White(),
                    float seconds = 0);
    static void Box(const Bounds& box, const Quaternion& rotation = {}, const Color& color = Color::White(),
                    float seconds = 0);
    static void Circle(const Vector3& center, const Vector3& normal, float radius, const Color& color = Color::White(),
                       float seconds = 0);
    static void Sphere(const Vector3& center, float radius, const Color& color = Color::White(), float seconds = 0);

    static std::span<const DebugLine> Lines();
};

/// Records values under a name, for plotting. Keeps the last `kMaxValues` values of each name.
class DebugGraph {
public:
    static constexpr size_t kMaxValues = 256;
    using Series = std::map<std::string, std::vector<Vector3>, std::less<>>;

    static void Log(std::string_view name, const Vector3& value);
    static void Log(std::string_view name, float value) { Log(name, Vector3{value}); }

    /// Returns the recorded values for each name, from the oldest to the newest.
    static const Series& All();
};

}  // namespace Quillory
