#include "core/util/Geometry.h"

#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

bool Similar(float a, float b) {
    constexpr float kMinDifference = 8 * std::numeric_limits<float>::denorm_min();
    return std::abs(b - a) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), kMinDifference);
}

/// Whether the value is between 0 and the limit, which may be negative.
bool Within(float value, float limit) {
    return limit > 0 ? value >= 0 && value <= limit : value <= 0 && value >= limit;
}

}  // namespace

bool Util::IsSimilarity(Vector2 vect1, Vector2 vect2) {
    return Similar(vect1.x, vect2.x) && Similar(vect1.y, vect2.y);
}

bool Util::IsSimilarity(const Vector3& vect1, const Vector3& vect2) {
    return Similar(vect1.x, vect2.x) && Similar(vect1.y, vect2.y) && Similar(vect1.z, vect2.z);
}

bool Util::FasterLineSegmentIntersection(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4) {
    const Vector2 a = p2 - p1, b = p3 - p4, c = p1 - p3;
    const float area = a.y * b.x - a.x * b.y;
    return area != 0 && Within(b.y * c.x - b.x * c.y, area) && Within(a.x * c.y - a.y * c.x, area);
}

Util::MatrixRows Util::MatrixConstructor(const std::vector<int32_t>& element) {
    MatrixRows matrix{};
    if (element.size() != 12) {
        Debug::LogError("Matrix Construcotr Error input is not match");
        for (int i = 0; i < 4; ++i) matrix[i][i] = 1;
        return matrix;
    }
    for (size_t i = 0; i < element.size(); ++i) matrix[i / 3][i % 3] = static_cast<float>(element[i]) / 100;
    return matrix;
}

int32_t Util::WorldPositionToGrid(const Vector3& pos, float factorX, float factorY) {
    const auto column = static_cast<uint32_t>(ToInt(std::floor(pos.x - factorX)));
    const auto row = static_cast<uint32_t>(ToInt(std::floor(factorY - pos.y)));
    return static_cast<int32_t>(column * 65536 + row);
}

}  // namespace Quillory
