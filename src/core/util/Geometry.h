#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/math/Random.h"
#include "engine/math/Vector.h"

/// Numbers and figures for scripts.
namespace Quillory::Util {

/// A random whole number from `min` up to, but without, `max`.
inline int32_t Random(int32_t min, int32_t max) {
    return Quillory::Random::Range(min, max);
}
/// A random number from `min` to `max`, both ends included.
inline float Random(float min, float max) {
    return Quillory::Random::Range(min, max);
}

/// Whether each pair of components differs by less than a millionth.
bool IsSimilarity(Vector2 vect1, Vector2 vect2);
bool IsSimilarity(const Vector3& vect1, const Vector3& vect2);

/// Whether the way p1 to p2 and the way p3 to p4 touch or cross. Parallel ones never do.
bool FasterLineSegmentIntersection(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4);

/// A 4x4 matrix, row by row.
using MatrixRows = std::array<std::array<float, 4>, 4>;
/// A matrix from four rows of three hundredths each; the last column is zero. Any other count gives the identity.
MatrixRows MatrixConstructor(const std::vector<int32_t>& element);

/// The number of the grid square at a position: its column in the upper half, its row in the lower one.
int32_t WorldPositionToGrid(const Vector3& pos, float factorX, float factorY);

}  // namespace Quillory::Util
