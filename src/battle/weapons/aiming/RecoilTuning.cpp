/*
 * Lets a developer change the recoil curve during a battle and see its shape as a white line on
 * the HUD. Edits go through `ChangePointData` to `recoilCurveData`, the component's own copy, so
 * the configured curve stays intact and `RevertRecoilData` can copy it back. Drawing also clears
 * the running recoil. The line's scene object is created on the first draw, reused afterwards and
 * destroyed with the component.
 */
#include "actions/config/ActionConfigManager.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "battle/weapons/aiming/ScreenAimingComponent.h"
#include "core/strings/ParseNumber.h"
#include "engine/application/Screen.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "render/vectorgraph/VectorGraphDrawer.h"
#include "render/vectorgraph/VectorGraphOperation.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

void ApplyOperation(float& value, std::string_view operation, float operand) {
    // Starting from the old value means that an unknown operator changes nothing.
    float result = value;
    if (operation == "+") result += operand;
    else if (operation == "-") result -= operand;
    else if (operation == "*") result *= operand;
    else if (operation == "/") result /= operand;
    else if (operation == "#") result = operand;
    // Division by zero gives infinity or NaN. The old value is kept then, so that it can't spread
    // into the recoil angles.
    if (std::isfinite(result)) value = result;
}

VectorGraphOperation& CreateCurveDrawer() {
    SceneObject& object = SceneObject::Create("TmpRecoilCurveDrawerGO");
    auto& drawer = object.AddComponent<VectorGraphOperation>();
    drawer.vectorGraphDrawers = {&object.AddComponent<VectorGraphDrawer>()};
    return drawer;
}

void DrawAsWhiteLine(VectorGraphDrawer& line) {
    line.drawerType = DrawerType::HUD;
    line.type = VectorGraphyType::PolyLine;
    line.graphColor = Color::White();
    line.thickness = 2;
}

/// Returns the factor that converts pixels of a recoil curve to units of the HUD's vector graphics.
float CurveScale() {
    const Camera* camera = UIManager::UICamera();
    // Units per screen pixel, times the screen's width relative to 1920. At 1920x1080 with an
    // `orthographicSize` of 5.4, this is 1 / (1080 / 10.8) = 0.01, so a kick of 50 pixels is 0.5
    // units long.
    return camera ? (camera->PixelWidth() / 1920.0f) / (camera->PixelHeight() / (2 * camera->orthographicSize)) : 1;
}

}  // namespace

void ScreenAimingComponent::ChangePointData(std::string_view operatorStr, AxisType axisType, float xMin, float xMax,
                                            float yMin, float yMax, int32_t index) {
    if (index < 0 || index >= std::ssize(recoilCurveData.recoilPointDatas)) return;
    RecoilPointData& point = recoilCurveData.recoilPointDatas[index];
    // `all` passes both this check and the one for y.
    if (axisType != AxisType::y) {
        ApplyOperation(point.xMin, operatorStr, xMin);
        ApplyOperation(point.xMax, operatorStr, xMax);
    }
    if (axisType != AxisType::x) {
        ApplyOperation(point.yMin, operatorStr, yMin);
        ApplyOperation(point.yMax, operatorStr, yMax);
    }
}

void ScreenAimingComponent::ChangeRecoiDataAllPoint(std::string_view operatorStr, std::string_view axis,
                                                    float changeValue) {
    const AxisType axisType = axis == "x" ? AxisType::x : axis == "y" ? AxisType::y : AxisType::all;
    for (int32_t i = 0; i < std::ssize(recoilCurveData.recoilPointDatas); ++i)
        ChangePointData(operatorStr, axisType, changeValue, changeValue, changeValue, changeValue, i);
    // Redraw once after the loop, not for each point.
    EditorDrawCurve();
}

void ScreenAimingComponent::ChangeRecoiDataPoint(std::string_view operatorStr, std::string_view values, int32_t index) {
    const auto fields = SplitFields(values, ',');
    std::array<float, 4> numbers{};
    for (size_t i = 0; i < numbers.size(); ++i) {
        // All four fields are parsed before the point is touched, so a bad or missing one leaves
        // it unchanged.
        const auto number = i < fields.size() ? ParseDecimal<float>(fields[i]) : std::nullopt;
        if (!number) return Debug::LogError("A recoil point needs four numbers, not '{0}'", values);
        numbers[i] = *number;
    }
    ChangePointData(operatorStr, AxisType::all, numbers[0], numbers[1], numbers[2], numbers[3], index);
}

void ScreenAimingComponent::RevertRecoilData() {
    // Edits change only the points' limits, so the copy's id still finds the configured curve.
    const auto* curve = ActionConfigManager::sharedInstance().GetWeaponRecoilCurveData(recoilCurveData.recoilCurveId);
    if (!curve) return;
    recoilCurveData = *curve;
    EditorDrawCurve();
}

void ScreenAimingComponent::EditorDrawCurve() {
    // The functions above call this after each change of the curve, so restart the recoil with its new values.
    CleanRuntimeData();
    // `DegreesOf` divides by `_pxRatio`, which is 0 until `InitPixelRatio` has run.
    _recoilRevertSpeed = DegreesOf(recoilCurveData.recoverSpeed);
    if (!recoilCurveDrawer) recoilCurveDrawer = &CreateCurveDrawer();
    UnRegisDrawer();

    VectorGraphDrawer& line = *recoilCurveDrawer->vectorGraphDrawers.front();
    DrawAsWhiteLine(line);
    // Start with one point at the origin, because the loop reads `back()`.
    line.polylinePath = {{}};
    const float scale = CurveScale();
    // Each kick is relative to the one before, so the points are running sums. With a scale of
    // 0.01, the kicks (0, 10) and (5, 10) give (0, 0), (0, 0.1) and (0.05, 0.2). Only the `min`
    // limits are drawn, not the random spread.
    for (const RecoilPointData& kick : recoilCurveData.recoilPointDatas)
        line.polylinePath.push_back(line.polylinePath.back() + Vector3{kick.xMin, kick.yMin, 0} * scale);

    auto* scene = GetSceneComponent<SceneComponent>();
    recoilCurveDrawer->Init(scene ? scene->mainCamera() : nullptr);
    recoilCurveDrawer->SetVectorGraphActive(true);
}

// Keeps the scene object, so that `EditorDrawCurve` can use it again.
void ScreenAimingComponent::UnRegisDrawer() {
    if (!recoilCurveDrawer) return;
    recoilCurveDrawer->SetVectorGraphActive(false);
    recoilCurveDrawer->UnInit();
}

void ScreenAimingComponent::InternalDestroy() {
    // Must come before `Destroy`, since the drawer is a component of the destroyed object.
    UnRegisDrawer();
    if (recoilCurveDrawer) recoilCurveDrawer->Object().Destroy();
}

}  // namespace Quillory
