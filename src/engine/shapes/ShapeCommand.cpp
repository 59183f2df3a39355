#include "engine/shapes/ShapeCommand.h"

#include "engine/base/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/shapes/ShapePass.h"

namespace Quillory {

namespace {

struct OpenShapeCommands {
    ShapeCommand* last = nullptr;
};

/// `Pushed` and `Popped` return the index of the stack entry to use. They throw `Error` if the stack is full or empty.
size_t Pushed(size_t& count, size_t room) {
    if (count == room) throw Error("Too many styles or matrices were pushed to a shape command");
    return count++;
}

size_t Popped(size_t& count) {
    if (count == 0) throw Error("More styles or matrices were popped from a shape command than pushed");
    return --count;
}

}  // namespace

ShapeCommand::ShapeCommand(Camera& camera)
    : mCamera(&camera), mOuter(std::exchange(Runtime::State<OpenShapeCommands>().last, this)) {}

ShapeCommand::~ShapeCommand() {
    Runtime::State<OpenShapeCommands>().last = mOuter;
}

ShapeCommand& ShapeCommand::Current() {
    return need(Runtime::State<OpenShapeCommands>().last, "open shape command");
}

void ShapeCommand::PushStyle() {
    mStyles[Pushed(mStyleCount, kMaxDepth)] = style;
}

void ShapeCommand::PopStyle() {
    style = mStyles[Popped(mStyleCount)];
}

void ShapeCommand::PushMatrix() {
    mMatrixStack[Pushed(mMatrixCount, kMaxDepth)] = mMatrices;
}

void ShapeCommand::PopMatrix() {
    mMatrices = mMatrixStack[Popped(mMatrixCount)];
}

void ShapeCommand::Apply(const Matrix4x4& move) {
    mMatrices = {mMatrices.matrix * move, mMatrices.relativeMatrix * move};
}

void ShapeCommand::Translate(const Vector3& offset) {
    Apply(Matrix4x4::TRS(offset, {}, Vector3::One()));
}

void ShapeCommand::Rotate(const Quaternion& rotation) {
    Apply(Matrix4x4::TRS({}, rotation, Vector3::One()));
}

void ShapeCommand::SetRotation(const Quaternion& rotation) {
    const Matrix4x4& old = mMatrices.matrix;
    const Vector3 scale{old.Column(0).Xyz().Length(), old.Column(1).Xyz().Length(), old.Column(2).Xyz().Length()};
    const Matrix4x4 rotated = Matrix4x4::TRS(old.Position(), rotation, scale);
    mMatrices = {rotated, mMatrices.relativeMatrix * old.Inverse() * rotated};
}

void ShapeCommand::Add(Shape shape, std::span<const Vector3> points) {
    if (!mCamera) return;
    ShapeList& list = ShapePass::Of(*mCamera).OpenList();
    shape.style = style;
    shape.matrix = mMatrices.matrix;
    shape.relativeMatrix = mMatrices.relativeMatrix;
    shape.firstPoint = list.points.size();
    shape.pointCount = points.size();
    list.points.insert(list.points.end(), points.begin(), points.end());
    list.shapes.push_back(shape);
}

void ShapeCommand::Line(const Vector3& from, const Vector3& to, float thickness, const Color& color) {
    Add({.kind = ShapeKind::Line, .color = color, .thickness = thickness}, std::array{from, to});
}

void ShapeCommand::Ring(float radius, float thickness, const Color& color) {
    Add({.kind = ShapeKind::Ring, .color = color, .radius = radius, .thickness = thickness});
}

void ShapeCommand::Arc(float radius, float thickness, float from, float to, const Color& color) {
    Add({.kind = ShapeKind::Arc, .color = color, .radius = radius, .thickness = thickness, .from = from, .to = to});
}

void ShapeCommand::Disc(float radius, const Color& color) {
    Add({.kind = ShapeKind::Disc, .color = color, .radius = radius});
}

void ShapeCommand::Triangle(const Vector3& a, const Vector3& b, const Vector3& c, float roundness, const Color& color) {
    Add({.kind = ShapeKind::Triangle, .color = color, .roundness = roundness}, std::array{a, b, c});
}

void ShapeCommand::TriangleBorder(const Vector3& a, const Vector3& b, const Vector3& c, float thickness,
                                  float roundness, const Color& color) {
    Add({.kind = ShapeKind::TriangleBorder, .color = color, .thickness = thickness, .roundness = roundness},
        std::array{a, b, c});
}

void ShapeCommand::Polyline(std::span<const Vector3> points, float thickness, const Color& color) {
    Add({.kind = ShapeKind::Polyline, .color = color, .thickness = thickness}, points);
}

}  // namespace Quillory
