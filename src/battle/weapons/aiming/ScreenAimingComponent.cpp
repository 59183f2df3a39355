#include "battle/weapons/aiming/ScreenAimingComponent.h"

#include "actions/config/ActionConfigManager.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "engine/application/Screen.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void ScreenAimingComponent::Reactivate(Entity&) {
    InitPixelRatio();
    // Load the recoil curve again: this component is also re-added when the player stops controlling another entity.
    // The weapon doesn't change then, so nothing else would load the curve.
    const auto* loadout = GetEntity()->initialWeaponComponent();
    if (const auto* weapon = loadout ? loadout->GetWeaponInfosData() : nullptr) SetParameter(*weapon);
}

void ScreenAimingComponent::InitPixelRatio() {
    const Camera* uiCamera = UIManager::UICamera();
    const float height = uiCamera ? uiCamera->PixelHeight() : Screen::Height();
    auto* scene = GetSceneComponent<SceneComponent>();
    const CameraHelper* rig = scene ? scene->cameraHelper() : nullptr;
    const Camera* camera = rig ? scene->mainCamera() : nullptr;
    // `cameraAngle` is in degrees, although `std::cos` expects radians. The wrong distance does no harm: `_pxRatio`
    // depends on it as well, and so it cancels out in `DegreesOf`.
    _cameraDist = camera ? std::abs(rig->cameraDist * std::cos(rig->cameraAngle)) : 0;
    if (_cameraDist > 0) {
        const float visibleMetres = 2 * std::tan(camera->fieldOfView * 0.5f * kDegreesToRadians) * _cameraDist;
        _pxRatio = height / visibleMetres;
    } else {
        // Without a camera, use fixed values.
        constexpr float kDefaultDistance = 3.356286f, kVisibleMetres = 4.618802f;
        _cameraDist = kDefaultDistance;
        _pxRatio = height / kVisibleMetres;
    }
}

float ScreenAimingComponent::DegreesOf(float pixels) const {
    return std::atan2(pixels / _pxRatio, _cameraDist) * kRadiansToDegrees;
}

void ScreenAimingComponent::SetParameter(const PbProtocol::WeaponInfosData& weaponInfosData) {
    const auto* curve = ActionConfigManager::sharedInstance().GetWeaponRecoilCurveData(weaponInfosData.recoil_id);
    if (!curve) return;
    recoilCurveData = *curve;
    _recoilRevertSpeed = DegreesOf(curve->recoverSpeed);
}

void ScreenAimingComponent::CleanRuntimeData() {
    _recoil = preShootNeedOffset = preShootRealOffset = {};
    _curRecoilIndex = -1;
    _preRecoilTime = 0;
}

void ScreenAimingComponent::onPlayerShooting() {
    // After a pause, the recoil curve starts again at its first point.
    if (Time::Now() - _preRecoilTime >= recoilCurveData.resetInterval) _curRecoilIndex = -1;

    // Complete the last shot's kick.
    _recoil += preShootNeedOffset - preShootRealOffset;
    preShootNeedOffset = preShootRealOffset = {};

    // Start the kick for the next point of the curve. After the end of the curve, its last point is repeated.
    const auto& points = recoilCurveData.recoilPointDatas;
    if (points.empty()) return;
    _curRecoilIndex = std::min<int32_t>(_curRecoilIndex + 1, points.size() - 1);
    const RecoilPointData& point = points[_curRecoilIndex];
    // The kick is random if `max` is the stronger one of the two limits. Otherwise, it is always `min`.
    const auto kick = [this](float min, float max) {
        return DegreesOf(std::abs(max) >= std::abs(min) ? Random::Range(min, max) : min);
    };
    preShootNeedOffset = {kick(point.xMin, point.xMax), kick(point.yMin, point.yMax)};
    _preRecoilTime = Time::Now();
}

void ScreenAimingComponent::UpdateRecoil(float playerEulerX, float elapse) {
    // The last shot's kick is applied evenly over `animTime` seconds. Calculate which part of it is due by now.
    // `preShootNeedOffset` is the full kick, and `preShootRealOffset` the part that has been applied.
    const float animTime = recoilCurveData.animTime;
    const Vector2 appliedBefore = preShootRealOffset;
    for (const int axis : {0, 1}) {
        const float fullKick = preShootNeedOffset[axis];
        const float due = animTime > 0 ? appliedBefore[axis] + fullKick / animTime * elapse : fullKick;
        preShootRealOffset[axis] = std::abs(due) >= std::abs(fullKick) ? fullKick : due;
    }
    _recoil += preShootRealOffset - appliedBefore;

    // The view's pitch is `playerEulerX - _recoil.y`, and negative is up. Don't let the recoil raise the view further
    // than the player can.
    _recoil.y = std::min(_recoil.y, playerEulerX - OperatorControllerNew::Instance().CameraMinAngle);
}

void ScreenAimingComponent::RevertRecoil() {
    const Vector2 back = _recoil - _recoil.Normalized() * _recoilRevertSpeed;
    // Treat a recoil that is too small to be normalized as zero.
    if (_recoil.Normalized() == Vector2()) _recoil = {};
    else _recoil = {back.x * _recoil.x > 0 ? back.x : 0, std::max(0.0f, back.y)};
}

REGISTER_ENTITY_COMPONENT(ScreenAimingComponent)

}  // namespace Quillory
