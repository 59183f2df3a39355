#include "ui/framework/guidance/RectGuidance.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void GuidanceEventPenetrate::SetTargetImage(Transform* target, const Vector3& reduce) {
    targetObject = target ? RectTransform::Of(*target) : nullptr;
    reduceSize = reduce;
    if (!targetObject) return;
    touchArea->SetPivot(targetObject->Pivot());
    touchArea->SetSizeDelta(targetObject->Size());
    touchArea->GetTransform().SetPosition(target->Position());
}

bool GuidanceEventPenetrate::IsRaycastLocationValid(Vector2 pixel, const Camera* camera) {
    if (!targetObject || !touchArea) return true;
    touchArea->SetSizeDelta(targetObject->Size() - Vector2{reduceSize.x, reduceSize.y});
    return !touchArea->ContainsScreenPoint(pixel, camera);
}

void RectGuidance::Awake() {
    if (!material) material = &maskImage->GetMaterial();
    // Until `Init` is called, the hole is larger than the screen, so that nothing is dark.
    ShowSize({3000, 3000});
    material->SetInt("_IsRect", isRect);
}

void RectGuidance::Init(Transform* target, int guideID) {
    const auto* row = need(Manager::Get<ProfileManager>(), "tables").GetGuideInfoDataByID(guideID);
    if (!row) return;
    mStep.emplace();
    if (row->circle_size)
        mStep->hole = Vector2{static_cast<float>(row->circle_size->x), static_cast<float>(row->circle_size->y)};
    // Despite its name, this column is about the touchable area, not about the hole.
    if (const auto& reduce = row->reduce_circle_size)
        mStep->reduce = {static_cast<float>(reduce->x), static_cast<float>(reduce->y), 0};
    mTarget = target ? RectTransform::Of(*target) : nullptr;
    InitMaskCenterAndPosition(/*reset=*/true);
}

void RectGuidance::OnClickClose() {
    need(Manager::Get<UIManager>(), "window manager").HideWindow("NovicePopup", /*auto_animation=*/false);
}

Vector2 RectGuidance::WorldToCanvasPos(const Canvas& canvas, const Vector3& point) {
    // Overlay canvases need no special case: their world space is the same as screen space.
    const Vector3 local = canvas.GetTransform().InverseTransformPoint(point);
    return {local.x, local.y};
}

void RectGuidance::InitMaskCenterAndPosition(bool reset) {
    if (!mTarget) return;
    if (!canvas) canvas = need(SceneObject::Find("UIRoot"), "UIRoot").GetComponentInChildren<Canvas>();
    const auto corners = mTarget->WorldCorners();
    const Vector3 middle = (corners[0] + corners[2]) / 2;
    Runtime::State<GuideTarget>() = {middle.x, middle.y};  // For scripts.

    const Vector2 center = WorldToCanvasPos(*canvas, middle);
    material->SetVector("_Center", {center.x, center.y, 0, 0});
    // The shader compares each pixel with the hole. It needs this matrix to convert the pixels to canvas coordinates.
    const Matrix4x4 toCanvas = canvas->GetTransform().WorldToLocalMatrix();
    material->SetVector("_ToCanvasX", toCanvas.Row(0));
    material->SetVector("_ToCanvasY", toCanvas.Row(1));

    // Block all touches outside the target.
    eventPenetrate->SetTargetImage(&mTarget->GetTransform(), mStep->reduce);
    if (!reset) return;

    // Start with a hole around the target that just reaches the farthest edges of the screen. The target's position is
    // measured from the middle of the screen.
    const Vector2 screen = Runtime::State<UIServices>().referenceSize.CallOr(Vector2{1920, 1080});
    ShowSize(Vector2{std::abs(center.x), std::abs(center.y)} + screen / 2);
}

void RectGuidance::ShowSize(Vector2 half) {
    mCurrent = half;
    material->SetFloat("_Width", half.x);
    material->SetFloat("_Height", half.y);
}

void RectGuidance::Update() {
    if (!mStep || !isUpdate) return;
    ShowSize({SmoothDamp(mCurrent.x, mStep->hole.x, mVelocity.x, shrinkTime, Time::DeltaTime()),
              SmoothDamp(mCurrent.y, mStep->hole.y, mVelocity.y, shrinkTime, Time::DeltaTime())});
    // The target may have moved.
    InitMaskCenterAndPosition(/*reset=*/false);
}

REGISTER_COMPONENT(GuidanceEventPenetrate)
REGISTER_COMPONENT(RectGuidance)

SCRIPT_CLASS(RectGuidance) {
    exports.Function<&RectGuidance::Init>();
    exports.Property<&RectGuidance::eventPenetrate>();
    exports.Property<&RectGuidance::maskImage>();
    exports.Property<&RectGuidance::imageButton>();
    exports.Property<&RectGuidance::isUpdate>();
    exports.Property<&RectGuidance::isRect>();
}

SCRIPT_TABLE(Util) {
    exports.GameStateProperty<&GuideTarget::targetObjectPosition_X>();
    exports.GameStateProperty<&GuideTarget::targetObjectPosition_Y>();
}

}  // namespace Quillory
