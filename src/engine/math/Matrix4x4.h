#pragma once

#include "engine/math/Quaternion.h"

namespace Quillory {

/// Transforms column vectors, so `a * b` applies `b` first. The default is the identity.
struct Matrix4x4 {
    /// In column-major order, as shaders expect.
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static constexpr Matrix4x4 Zero() { return {{}}; }
    /// Returns the matrix that maps the x, y and z axes and the origin to the given vectors.
    static Matrix4x4 FromAxes(const Vector3& x, const Vector3& y, const Vector3& z, const Vector3& origin) {
        return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, origin.x, origin.y, origin.z, 1}};
    }
    /// Returns a matrix that scales, then rotates, then translates.
    static Matrix4x4 TRS(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    /// Both projections look along -z, and map the visible volume to -1..1 on all three axes.
    static Matrix4x4 Perspective(float verticalDegrees, float aspect, float nearPlane, float farPlane);
    static Matrix4x4 Ortho(float left, float right, float bottom, float top, float nearPlane, float farPlane);

    float& operator()(int row, int column) { return m[column * 4 + row]; }
    float operator()(int row, int column) const { return m[column * 4 + row]; }
    Vector4 Column(int i) const { return {m[i * 4], m[i * 4 + 1], m[i * 4 + 2], m[i * 4 + 3]}; }
    Vector4 Row(int i) const { return {m[i], m[4 + i], m[8 + i], m[12 + i]}; }
    Vector3 Position() const { return {m[12], m[13], m[14]}; }

    Matrix4x4 operator*(const Matrix4x4& b) const;
    Vector4 operator*(const Vector4& v) const {
        return Column(0) * v.x + Column(1) * v.y + Column(2) * v.z + Column(3) * v.w;
    }
    bool operator==(const Matrix4x4&) const = default;

    /// Includes the perspective division. Returns zero instead of dividing by zero.
    Vector3 MultiplyPoint(const Vector3& point) const;
    Vector3 MultiplyPoint3x4(const Vector3& point) const { return MultiplyVector(point) + Position(); }
    Vector3 MultiplyVector(const Vector3& v) const {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
                m[2] * v.x + m[6] * v.y + m[10] * v.z};
    }

    /// Returns `Zero` if there is no inverse.
    Matrix4x4 Inverse() const;
    Matrix4x4 Transposed() const;
    /// Returns whether the matrix mirrors its input, turning left-handed coordinates into right-handed ones.
    bool Mirrors() const { return Dot(Cross(Column(0).Xyz(), Column(1).Xyz()), Column(2).Xyz()) < 0; }
};

}  // namespace Quillory
