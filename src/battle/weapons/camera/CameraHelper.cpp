#include "battle/weapons/camera/CameraHelper.h"

#include "battle/TimeManager.h"
#include "battle/match/map/MapManager.h"
#include "battle/weapons/camera/CameraAnimationInfo.h"
#include "engine/content/AssetObject.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Transform.h"

namespace Quillory {

std::vector<std::string> CameraHelper::BattleLayers() {
    return {"Default",
            "TransparentFX",
            "Ignore Raycast",
            "Water",
            "Ground",
            "DeadPlayer",
            "Car",
            "Decorate",
            "Scene_Item",
            "Player_NoCollision",
            "Player_Collision",
            "Player_Light",
            "Player_Light_outline_friend",
            "Player_Light_outline_enemy",
            "Player_Light_outline_enemy_massanimator",
            "Player_XRay",
            "Player_XRay_Friend",
            "Weapon",
            "SceneCheck_Collider",
            "SceneCheck_All",
            "SceneCheck_None"};
}

void CameraHelper::Start() {
    _startOffset = cameraOffset;
    auto* camera = GetComponent<Camera>();
    if (!camera) return;
    camera->cullingMask = 0;
    for (const std::string& layer : MainCameraCullingMask) camera->cullingMask |= Layers::Mask({layer});
}

void CameraHelper::Update() {
    MapManager::Instance().SetPlayerPos(GetTransform().Position());
}

void CameraHelper::SetCameraAnimtionInfo(float startTime, float animTime,
                                         std::shared_ptr<const CameraAnimationInfo> info) {
    const bool isAnimating = _animTime != 0;
    if (isAnimating) SetProgress(1);
    // Remember the field of view if the animation changes it, unless another animation has already changed it.
    // `UndoCameraAnimation` restores it.
    const auto* camera = GetComponent<Camera>();
    const bool changesFieldOfView = info->fieldOfView.Keys().size() > 1;
    if (camera && changesFieldOfView && mViewBefore == 0) mViewBefore = camera->fieldOfView;
    _cameraAnimationInfo = std::move(info);
    _disOffest = AnimatedOffset(0).Length();
    _animStartTime = startTime;
    _animTime = animTime;
}

void CameraHelper::UndoCameraAnimation() {
    // Finish the animation first. Otherwise it would move the camera again.
    SetProgress(1);
    cameraAnimPosOffset = {};
    cameraAnimDisOffset = 0;
    const float view = std::exchange(mViewBefore, 0);
    if (auto* camera = GetComponent<Camera>(); camera && view != 0) camera->fieldOfView = view;
}

void CameraHelper::UpdateCameraAnimation() {
    if (_animTime == 0 || !_cameraAnimationInfo) return;
    SetProgress((TimeManager::GetSimulationTime() - _animStartTime) * _cameraAnimationInfo->animTimer / _animTime);
}

Vector3 CameraHelper::AnimatedOffset(float progress) const {
    const CameraAnimationInfo& info = *_cameraAnimationInfo;
    // `_startOffset` is the `cameraOffset` with which this object was created.
    return Vector3{info.posX.Evaluate(progress), info.posY.Evaluate(progress), info.posZ.Evaluate(progress)} -
           _startOffset;
}

void CameraHelper::SetProgress(float progress) {
    if (!_cameraAnimationInfo) return;
    const CameraAnimationInfo& info = *_cameraAnimationInfo;
    // The animation changes the distance of the camera, relative to its start. With `isLockRotation`, it also
    // determines the camera's pitch.
    const Vector3 offset = AnimatedOffset(progress);
    cameraAnimPosOffset = info.isLockRotation ? offset : Vector3();
    cameraAnimDisOffset += offset.Length() - _disOffest;
    _disOffest = offset.Length();

    const bool changesFieldOfView = info.fieldOfView.Keys().size() > 1;
    if (auto* camera = GetComponent<Camera>(); camera && changesFieldOfView)
        camera->fieldOfView = info.fieldOfView.Evaluate(progress);

    const bool isRunning = progress < 1;
    if (isRunning) return;
    _animStartTime = _animTime = 0;
    _cameraAnimationInfo = nullptr;
    // The camera keeps the last field of view of the animation, but a scope must magnify again.
    const bool isZoomed = maskDis.has_value();
    if (isZoomed && mViewBefore != 0) SetFieldOfView(mViewBefore);
}

void CameraHelper::SetFieldOfView(float degrees) {
    if (mViewBefore != 0) mViewBefore = degrees;
    if (auto* camera = GetComponent<Camera>()) camera->fieldOfView = degrees;
}

REGISTER_COMPONENT(CameraHelper)

}  // namespace Quillory
