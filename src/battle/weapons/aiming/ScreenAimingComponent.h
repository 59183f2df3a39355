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
    /// The recoil of the weapon, a copy of its curve.
    WeaponRecoilCurveData recoilCurveData;

    /// Takes the weapon's curve. One whose curve is unknown keeps the one that there is.
    void SetParameter(const PbProtocol::WeaponInfosData& weaponInfosData);
    /// Works out how many pixels of a curve make a degree, by the scene's camera.
    void InitPixelRatio();
    void CleanRuntimeData();

    /// Begins the next kick of the series with a shot; `UpdateRecoil` applies it, as far as the pitch may go.
    void onPlayerShooting();
    void UpdateRecoil(float playerEulerX, float elapse);
    bool IsRecoilExpandOver() const { return preShootRealOffset.Length() == preShootNeedOffset.Length(); }
    /// Takes one step back towards no recoil.
    void RevertRecoil();
    Vector2 GetRecoilAngle() const { return _recoil; }
    /// Gives the recoil, and leaves none.
    Vector2 TakeRecoil() { return std::exchange(_recoil, {}); }

    // For developers, to tune the copy while they play: RecoilTuning.cpp. An operator is "+", "-", "*", "/" or "#"
    // (set).
    void ChangePointData(std::string_view operatorStr, AxisType axisType, float xMin, float xMax, float yMin,
                         float yMax, int32_t index);
    /// Changes all points of the curve. The axis is "x", "y", or else both.
    void ChangeRecoiDataAllPoint(std::string_view operatorStr, std::string_view axis, float changeValue);
    /// Changes a point by four numbers between commas; anything else is an error line.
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
    /// The place of the current kick in the series; -1 ahead of one.
    int32_t _curRecoilIndex = -1;
    double _preRecoilTime = 0;
    /// Pixels of a metre at the camera's focus, and the metres to it.
    float _pxRatio = 0, _cameraDist = 0;
    /// How many degrees one step takes back.
    float _recoilRevertSpeed = 0;
    Ref<VectorGraphOperation> recoilCurveDrawer;
};

}  // namespace Quillory
