#pragma once

#include "actions/config/WeaponRecoilCurvesConfig.h"
#include "ecs/world/BattleCallbacks.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class VectorGraphOperation;

/// The local player's recoil, and the targets of aim assistance. Recoil is in degrees: x to the right, y up.
class ScreenAimingComponent final : public IComponent, public IBattleCallbacks {
public:
    enum class AxisType { x = 1, y = 2, all = 3 };

    /// `autoAimTarget`: target of an auto-aim skill. `pveCacheEnemyTarget`: current target in the monster mode.
    EntityRef autoAimTarget, pveCacheEnemyTarget;
    /// Copy of the weapon's recoil curve. Developer commands can change it.
    WeaponRecoilCurveData recoilCurveData;

    /// Loads the weapon's recoil curve. If the weapon has none, keeps the old curve.
    void SetParameter(const PbProtocol::WeaponInfosData& weaponInfosData);
    /// Calculates the factor that converts pixels of a recoil curve to degrees, based on the scene's camera.
    void InitPixelRatio();
    void CleanRuntimeData();

    /// Starts the next kick of the recoil curve. Call this after each shot. `UpdateRecoil` then applies the kick step
    /// by step, within the pitch limit.
    void onPlayerShooting();
    /// Applies the next part of the last shot's kick. `playerEulerX`: pitch of the player's view, without the recoil.
    /// `elapse`: seconds since the last call.
    void UpdateRecoil(float playerEulerX, float elapse);
    bool IsRecoilExpandOver() const { return preShootRealOffset.Length() == preShootNeedOffset.Length(); }
    /// Reduces the recoil by one step.
    void RevertRecoil();
    Vector2 GetRecoilAngle() const { return _recoil; }
    Vector2 TakeRecoil() { return std::exchange(_recoil, {}); }

    // Developer commands that change `recoilCurveData` during a battle; see RecoilTuning.cpp. An operator is "+", "-",
    // "*", "/" or "#" (set).
    void ChangePointData(std::string_view operatorStr, AxisType axisType, float xMin, float xMax, float yMin,
                         float yMax, int32_t index);
    /// Changes all points of the curve. `axis` is "x" or "y"; anything else means both.
    void ChangeRecoiDataAllPoint(std::string_view operatorStr, std::string_view axis, float changeValue);
    /// Changes one point of the curve. Logs an error unless `values` are four numbers separated by commas.
    void ChangeRecoiDataPoint(std::string_view operatorStr, std::string_view values, int32_t index);
    void RevertRecoilData();
    /// Draws the recoil curve on the screen.
    void EditorDrawCurve();
    void UnRegisDrawer();

    void Reactivate(Entity&) override;
    void InternalDestroy() override;
    void OnGameOver(GameEntity&) override { UnRegisDrawer(); }

private:
    float DegreesOf(float pixels) const;

    Vector2 _recoil;
    /// `preShootNeedOffset`: the recoil of the last shot. `preShootRealOffset`: the part of that recoil that has been
    /// applied.
    Vector2 preShootNeedOffset, preShootRealOffset;
    /// Index of the last shot's point in the recoil curve; -1 before the first shot.
    int32_t _curRecoilIndex = -1;
    double _preRecoilTime = 0;
    /// `_cameraDist`: distance from the camera to the player in metres. `_pxRatio`: pixels per metre at that distance.
    float _pxRatio = 0, _cameraDist = 0;
    /// Degrees of recoil that `RevertRecoil` removes per call.
    float _recoilRevertSpeed = 0;
    Ref<VectorGraphOperation> recoilCurveDrawer;
};

}  // namespace Quillory
