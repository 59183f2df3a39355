#include "engine/timeline/CameraBrain.h"

#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/EnabledList.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"
#include "engine/tween/Tween.h"

namespace Quillory {

namespace {

CameraView BlendViews(const CameraView& from, const CameraView& to, float part) {
    const float t = Eased(Ease::InOutQuad, part);
    return {Lerp(from.position, to.position, t), Slerp(from.rotation, to.rotation, t),
            Lerp(from.fieldOfView, to.fieldOfView, t)};
}

}  // namespace

CameraBrain* CameraBrain::Current() {
    return EnabledList<CameraBrain>::Last();
}

void CameraBrain::EndShot(const Component& director) {
    if (mShot.director == &director) mShot = {};
}

void CameraBrain::OnEnable() {
    StageMembers<FrameStage::CameraBrain, CameraBrain, &CameraBrain::Step>::Join(*this);
    EnabledList<CameraBrain>::Add(*this);
    mOriginalFieldOfView = CurrentView().fieldOfView;
}

void CameraBrain::OnDisable() {
    EnabledList<CameraBrain>::Remove(*this);
    if (Camera* camera = GetComponent<Camera>(); camera && mHasShownView) camera->fieldOfView = mOriginalFieldOfView;
    mActiveCamera = nullptr;
    mHasShownView = false;
}

/// Moves the camera to the active virtual camera. Called in each frame.
void CameraBrain::Step() {
    // A timeline can set a shot, which names the cameras to show. Otherwise, show the camera with the highest priority.
    const bool hasShot = bool(mShot.to);
    VirtualCamera* next = hasShot ? mShot.to.Get() : VirtualCamera::Highest();
    if (!next) return;
    if (mActiveCamera != next) {
        mActiveCamera = next;
        mBlendStart = CurrentView();
        mBlend = mHasShownView ? 0 : 1;
    }
    mHasShownView = true;

    if (!hasShot) {
        mBlend = blendTime > 0 ? Clamp01(mBlend + Time::DeltaTime() / blendTime) : 1;
        return Show(BlendViews(mBlendStart, next->View(), mBlend));
    }
    // The timeline also determines the progress of the blend (`weight`). If the same camera stays active after the
    // shot, there is nothing left to blend.
    mBlend = 1;
    // Blend from the previous camera of the timeline. If there is none, blend from the view before the shot.
    const bool blendsFromCamera = mShot.from && mShot.weight < 1;
    Show(BlendViews(blendsFromCamera ? mShot.from->View() : mBlendStart, next->View(), mShot.weight));
}

CameraView CameraBrain::CurrentView() const {
    const Camera* camera = GetComponent<Camera>();
    return {GetTransform().Position(), GetTransform().Rotation(),
            camera ? camera->fieldOfView : CameraView().fieldOfView};
}

void CameraBrain::Show(const CameraView& view) {
    GetTransform().SetPositionAndRotation(view.position, view.rotation);
    if (Camera* camera = GetComponent<Camera>()) camera->fieldOfView = view.fieldOfView;
}

REGISTER_COMPONENT(CameraBrain)

}  // namespace Quillory
