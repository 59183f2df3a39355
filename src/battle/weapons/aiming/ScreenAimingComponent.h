#pragma once

#include "actions/config/WeaponRecoilCurvesConfig.h"
#include "ecs/world/BattleTurns.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class VectorGraphOperation;

/// The local player's recoil, and the targets that are aimed at for him. A recoil is in degrees: x to the right, y up.
class ScreenAimingComponent final : public IComponent, public IBattleTurns {
public:
    enum class AxisType { x = 1, y = 2, all = 3 };

    /// The enemy that a skill has marked, and the one of the monster mode.
    EntityRef autoAimTarget, pveCacheEnemyTarget;
    /// A copy of the weapon's curve.
    WeaponRecoilCurveData recoilCurveData;

    /// A weapon whose curve is unknown keeps the one that there is.
    void SetParameter(const PbProtocol::WeaponInfosData& weaponInfosData);
    /// How many pixels of a curve make a degree, by the scene's camera.
    void InitPixelRatio();
    void CleanRuntimeData();

    /// A shot begins the next kick of the series; `UpdateRecoil` applies it, as far as the pitch may go.
    void onPlayerShooting();
    void UpdateRecoil(float playerEulerX, float elapse);
    bool IsRecoilExpandOver() const { return preShootRealOffset.Length() == preShootNeedOffset.Length(); }
    /// One step back towards no recoil.
    void RevertRecoil();
    Vector2 GetRecoilAngle() const { return _recoil; }
    /// Leaves none.
    Vector2 TakeRecoil() { return std::exchange(_recoil, {}); }

    // For developers, to tune the copy while they play: RecoilTuning.cpp. An operator is "+", "-", "*", "/" or "#"
    // (set).
    void ChangePointData(std::string_view operatorStr, AxisType axisType, float xMin, float xMax, float yMin,
                         float yMax, int32_t index);
    /// The axis is "x", "y", or else both.
    void ChangeRecoiDataAllPoint(std::string_view operatorStr, std::string_view axis, float changeValue);
    /// Four numbers between commas; anything else is an error line.
    void ChangeRecoiDataPoint(std::string_view operatorStr, std::string_view values, int32_t index);
    void RevertRecoilData();
    void EditorDrawCurve();
    void UnRegisDrawer();

    void Reactivate(Entity&) override;
    void InternalDestroy() override;
    void OnGameOver(GameEntity&) override { UnRegisDrawer(); }

private:
    float DegreesOf(float pixels) const;

    Vector2 _recoil;
    /// The current kick, and how much of it is applied.
    Vector2 preShootNeedOffset, preShootRealOffset;
    /// -1 ahead of a series.
    int32_t _curRecoilIndex = -1;
    double _preRecoilTime = 0;
    /// Pixels of a metre at the camera's focus, and the metres to it.
    float _pxRatio = 0, _cameraDist = 0;
    /// Degrees a step.
    float _recoilRevertSpeed = 0;
    Ref<VectorGraphOperation> recoilCurveDrawer;
};

}  // namespace Quillory
