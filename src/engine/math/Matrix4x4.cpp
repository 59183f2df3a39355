/*
 * Builds transforms and projections, and multiplies, inverts and transposes matrices. Element
 * (row, column) is at `m[column * 4 + row]`, which the loops over flat indices rely on. Matrix
 * results are built in a separate object, so an operand may be overwritten with the result.
 */
#include "engine/math/Matrix4x4.h"

#include <utility>

namespace Quillory {

Matrix4x4 Matrix4x4::TRS(const Vector3& position, const Quaternion& q, const Vector3& scale) {
    const float xx = 2 * q.x * q.x, yy = 2 * q.y * q.y, zz = 2 * q.z * q.z;
    const float xy = 2 * q.x * q.y, xz = 2 * q.x * q.z, yz = 2 * q.y * q.z;
    const float wx = 2 * q.w * q.x, wy = 2 * q.w * q.y, wz = 2 * q.w * q.z;
    // Each axis is a column of the rotation matrix of `q`, times the scale of that axis, so
    // scaling comes before rotation. `q` must have length 1, or the axes are distorted.
    return FromAxes(Vector3{1 - yy - zz, xy + wz, xz - wy} * scale.x, Vector3{xy - wz, 1 - xx - zz, yz + wx} * scale.y,
                    Vector3{xz + wy, yz - wx, 1 - xx - yy} * scale.z, position);
}

Matrix4x4 Matrix4x4::Perspective(float verticalDegrees, float aspect, float nearPlane, float farPlane) {
    const float zoom = 1 / std::tan(verticalDegrees / 2 * kDegreesToRadians);
    Matrix4x4 result = Zero();
    result(0, 0) = zoom / aspect;
    result(1, 1) = zoom;
    result(2, 2) = (farPlane + nearPlane) / (nearPlane - farPlane);
    result(2, 3) = 2 * farPlane * nearPlane / (nearPlane - farPlane);
    // Makes w equal to -z, so that the division by w shrinks distant points. With planes at 1 and
    // 3, the row for z is (0, 0, -2, -3): z = -1 gives -1 / 1 = -1, and z = -3 gives 3 / 3 = 1.
    result(3, 2) = -1;
    return result;
}

Matrix4x4 Matrix4x4::Ortho(float left, float right, float bottom, float top, float nearPlane, float farPlane) {
    const Vector3 size{right - left, top - bottom, farPlane - nearPlane};
    return FromAxes({2 / size.x, 0, 0}, {0, 2 / size.y, 0}, {0, 0, -2 / size.z},
                    {-(right + left) / size.x, -(top + bottom) / size.y, -(farPlane + nearPlane) / size.z});
}

Matrix4x4 Matrix4x4::operator*(const Matrix4x4& b) const {
    Matrix4x4 result;
    for (int column = 0; column < 16; column += 4) {
        for (int row = 0; row < 4; ++row) {
            result.m[column + row] = m[row] * b.m[column] + m[4 + row] * b.m[column + 1] +
                                     m[8 + row] * b.m[column + 2] + m[12 + row] * b.m[column + 3];
        }
    }
    return result;
}

Vector3 Matrix4x4::MultiplyPoint(const Vector3& point) const {
    const Vector4 result = *this * Vector4{point.x, point.y, point.z, 1};
    return result.w == 0 ? Vector3{} : result.Xyz() / result.w;
}

Matrix4x4 Matrix4x4::Inverse() const {
    // Gauss-Jordan elimination in double precision. The right half starts as the identity and becomes the inverse.
    double rows[4][8] = {};
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) rows[row][column] = (*this)(row, column);
        rows[row][4 + row] = 1;
    }
    for (int step = 0; step < 4; ++step) {
        // For accuracy, divide by the largest value that the remaining rows have in this column.
        for (int row = step + 1; row < 4; ++row) {
            // Whole rows are swapped, so the right half goes through the same steps as the left.
            if (std::abs(rows[row][step]) > std::abs(rows[step][step])) std::swap(rows[row], rows[step]);
        }
        const double pivot = rows[step][step];
        // The negated comparison also catches NaN. A scale of 0 on one axis ends here, because no
        // remaining row has a usable divisor.
        if (!(std::abs(pivot) > 1e-30)) return Zero();
        for (double& value : rows[step]) value /= pivot;
        // Subtract this row from the others, so that they become 0 in this column.
        for (int row = 0; row < 4; ++row) {
            // Copied first, because the loop below sets `rows[row][step]` to 0. The factor 0 keeps
            // the pivot row itself unchanged.
            const double factor = row == step ? 0 : rows[row][step];
            for (int column = step; column < 8; ++column) rows[row][column] -= factor * rows[step][column];
        }
    }
    Matrix4x4 result;
    // `i` counts down the columns: 6 is row 2, column 1, which is `rows[2][5]`.
    for (int i = 0; i < 16; ++i) result.m[i] = static_cast<float>(rows[i % 4][4 + i / 4]);
    return result;
}

Matrix4x4 Matrix4x4::Transposed() const {
    Matrix4x4 result;
    for (int i = 0; i < 16; ++i) result.m[i] = m[i % 4 * 4 + i / 4];
    return result;
}

}  // namespace Quillory
