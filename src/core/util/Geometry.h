#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/math/Random.h"
#include "engine/math/Vector.h"

/// Random numbers and geometry for scripts.
namespace Quillory::Util {

/// Returns a random integer from `min` (inclusive) to `max` (exclusive).
inline int32_t Random(int32_t min, int32_t max) {
    return Quillory::Random::Range(min, max);
}
/// Returns a random number from `min` to `max`, both inclusive.
inline float Random(float min, float max) {
    return Quillory::Random::Range(min, max);
}

/// Whether all components are equal, within a relative tolerance of one millionth.
bool IsSimilarity(Vector2 vect1, Vector2 vect2);
bool IsSimilarity(const Vector3& vect1, const Vector3& vect2);

/// Whether the segments p1-p2 and p3-p4 touch or cross. Always false for parallel segments.
bool FasterLineSegmentIntersection(Vector2 p1, Vector2 p2, Vector2 p3, Vector2 p4);

/// A 4x4 matrix, as an array of rows.
using MatrixRows = std::array<std::array<float, 4>, 4>;
/// Creates a matrix from 12 values in hundredths: four rows of three, with zeros in the last column. For any other
/// number of values, logs an error and returns the identity.
MatrixRows MatrixConstructor(const std::vector<int32_t>& element);

/// Returns the grid cell at a position: column * 65536 + row. The grid's top left corner is at (factorX, factorY).
int32_t WorldPositionToGrid(const Vector3& pos, float factorX, float factorY);

}  // namespace Quillory::Util
