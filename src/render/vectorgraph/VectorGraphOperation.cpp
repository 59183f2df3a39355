#include "render/vectorgraph/VectorGraphOperation.h"

#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/shapes/ShapeCommand.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

/// Sets the style and matrix for a figure. Returns false if the figure can't be drawn: a scene figure without a target,
/// or a HUD figure while the UI camera is disabled.
bool PrepareFor(const VectorGraphDrawer& drawer, ShapeCommand& draw) {
    if (drawer.drawerType == DrawerType::Scene) {
        if (!drawer.targetTransform) return false;
        draw.style = {.thicknessUnit = ShapeUnit::ScreenRelative,
                      .radiusUnit = ShapeUnit::ScreenRelative,
                      .detail = ShapeDetail::Low};
        draw.SetMatrix(drawer.targetTransform->LocalToWorldMatrix());
    } else {
        const Camera* camera = UIManager::UICamera();
        if (camera && !camera->Enabled()) return false;
        draw.style = {
            .lineGeometry = LineGeometry::Flat, .thicknessUnit = ShapeUnit::Pixels, .radiusUnit = ShapeUnit::Pixels};
        draw.SetMatrix(camera ? camera->GetTransform().LocalToWorldMatrix() : Matrix4x4());
    }
    return true;
}

void LogFigure(const VectorGraphDrawer& drawer) {
    constexpr const char* kNames[] = {"0",        "Line",          "Ring",     "Arc",     "SolidRing",
                                      "Triangle", "SolidTriangle", "ScneLine", "PolyLine"};
    const Vector3& at = drawer.offset;
    const Color& color = drawer.graphColor;
    Debug::LogError(
        "DrawShapes:offset({0}, {1}, {2})     color:RGBA({3}, {4}, {5}, {6})     radius:{7}     length:{8}"
        "     type:{9}",
        at.x, at.y, at.z, color.r, color.g, color.b, color.a, drawer.radius, drawer.length,
        kNames[static_cast<size_t>(drawer.type)]);
}

}  // namespace

void VectorGraphOperation::Init(Camera* camera) {
    m_curCamera = camera;
    for (const auto& drawer : vectorGraphDrawers) {
        if (drawer) drawer->Init(camera);
    }
}

void VectorGraphOperation::SetVectorGraphActive(bool isActive) {
    if (isGraphShow == isActive) return;
    isGraphShow = isActive;
    if (isActive) Register(m_curCamera.Get());
    else Unregister();
}

void VectorGraphOperation::UpdateCrossHairDrawer() {
    for (const auto& drawer : vectorGraphDrawers) {
        if (drawer) drawer->UpdateDrawerValue();
    }
}

void VectorGraphOperation::ChangeDrawerColor(const Color& color) {
    for (const auto& drawer : vectorGraphDrawers) {
        if (drawer) drawer->graphColor = color.WithAlpha(drawer->graphColor.a);
    }
}

// Called each time the camera renders.
void VectorGraphOperation::DrawShapes(Camera& camera) {
    // Figures draw into the command that was created last, see `ShapeCommand::Current`.
    ShapeCommand draw(camera);
    // If `updateCnt` is set, it limits the number of figures.
    ptrdiff_t count = std::ssize(vectorGraphDrawers);
    if (updateCnt != 0) count = std::min<ptrdiff_t>(updateCnt, count);
    for (ptrdiff_t i = 0; i < count; ++i) {
        VectorGraphDrawer* drawer = vectorGraphDrawers[i].Get();
        if (!drawer || !PrepareFor(*drawer, draw)) continue;
        if (DebugOnce()) LogFigure(*drawer);
        drawer->DrawGraph();
    }
}

void VectorGraphOperation::EditorDrawShapes(Camera& camera) {
    ShapeCommand draw(camera);
    for (const auto& drawer : vectorGraphDrawers) {
        if (drawer && PrepareFor(*drawer, draw)) drawer->EditorDrawGraph(camera);
    }
}

REGISTER_COMPONENT(VectorGraphOperation)

}  // namespace Quillory
