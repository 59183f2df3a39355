#pragma once

#include "engine/base/Ref.h"
#include "engine/shapes/Shape.h"

namespace Quillory {

class Camera;

/// Draws shapes for one camera in this frame, from its start to its end as a local variable. What was drawn stays, also
/// when an error ends the command.
class ShapeCommand {
public:
    explicit ShapeCommand(Camera& camera);
    ShapeCommand(const ShapeCommand&) = delete;
    ~ShapeCommand();

    /// The one opened last; throws `Error` when none is open.
    static ShapeCommand& Current();

    /// Holds for what is drawn from now on.
    ShapeStyle style;
    void PushStyle();
    void PopStyle();

    const Matrix4x4& Matrix() const { return mPlace.matrix; }
    void SetMatrix(const Matrix4x4& matrix) { mPlace = {matrix}; }
    /// Along and about the axes of the matrix.
    void Translate(const Vector3& offset);
    void Rotate(const Quaternion& rotation);
    /// In the world; the origin and the scale stay.
    void SetRotation(const Quaternion& rotation);
    void PushMatrix();
    void PopMatrix();

    /// With round caps.
    void Line(const Vector3& from, const Vector3& to, float thickness, const Color& color);
    void Ring(float radius, float thickness, const Color& color);
    /// Radians, counter-clockwise from +x; without caps.
    void Arc(float radius, float thickness, float from, float to, const Color& color);
    void Disc(float radius, const Color& color);
    void Triangle(const Vector3& a, const Vector3& b, const Vector3& c, float roundness, const Color& color);
    void TriangleBorder(const Vector3& a, const Vector3& b, const Vector3& c, float thickness, float roundness,
                        const Color& color);
    /// Open, with mitred joins.
    void Polyline(std::span<const Vector3> points, float thickness, const Color& color);

private:
    static constexpr size_t kDeepest = 8;

    struct Place {
        Matrix4x4 matrix, moves;
    };

    void Apply(const Matrix4x4& move);
    void Add(Shape shape, std::span<const Vector3> points = {});

    Ref<Camera> mCamera;
    ShapeCommand* mOuter;
    Place mPlace;
    Place mPlaces[kDeepest];
    ShapeStyle mStyles[kDeepest];
    size_t mPlaceCount = 0, mStyleCount = 0;
};

}  // namespace Quillory
