#pragma once

#include "engine/base/Ref.h"
#include "engine/shapes/Shape.h"

namespace Quillory {

class Camera;

/// Draws shapes for one camera in the current frame. Create a `ShapeCommand` as a local variable; drawing ends when it
/// goes out of scope. If an exception ends the scope early, the shapes drawn so far are kept.
class ShapeCommand {
public:
    explicit ShapeCommand(Camera& camera);
    ShapeCommand(const ShapeCommand&) = delete;
    ~ShapeCommand();

    /// Returns the most recently created command. Throws `Error` if there is none.
    static ShapeCommand& Current();

    /// The style of all shapes that are drawn from now on.
    ShapeStyle style;
    void PushStyle();
    void PopStyle();

    const Matrix4x4& Matrix() const { return mMatrices.matrix; }
    void SetMatrix(const Matrix4x4& matrix) { mMatrices = {matrix}; }
    /// `Translate` and `Rotate` are relative to the axes of the current matrix.
    void Translate(const Vector3& offset);
    void Rotate(const Quaternion& rotation);
    /// Sets the rotation in world space. Keeps the origin and the scale.
    void SetRotation(const Quaternion& rotation);
    void PushMatrix();
    void PopMatrix();

    /// Draws a line with round ends.
    void Line(const Vector3& from, const Vector3& to, float thickness, const Color& color);
    void Ring(float radius, float thickness, const Color& color);
    /// Draws a part of a ring, with straight ends. The angles are in radians, counter-clockwise from +x.
    void Arc(float radius, float thickness, float from, float to, const Color& color);
    void Disc(float radius, const Color& color);
    void Triangle(const Vector3& a, const Vector3& b, const Vector3& c, float roundness, const Color& color);
    void TriangleBorder(const Vector3& a, const Vector3& b, const Vector3& c, float thickness, float roundness,
                        const Color& color);
    /// Connects the points with lines, with mitred corners. The last point isn't connected to the first.
    void Polyline(std::span<const Vector3> points, float thickness, const Color& color);

private:
    static constexpr size_t kMaxDepth = 8;

    struct Matrices {
        Matrix4x4 matrix, relativeMatrix;
    };

    void Apply(const Matrix4x4& move);
    void Add(Shape shape, std::span<const Vector3> points = {});

    Ref<Camera> mCamera;
    ShapeCommand* mOuter;
    Matrices mMatrices;
    Matrices mMatrixStack[kMaxDepth];
    ShapeStyle mStyles[kMaxDepth];
    size_t mMatrixCount = 0, mStyleCount = 0;
};

}  // namespace Quillory
