#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Where one shot may kick the view to, in pixels of the interface.
struct RecoilPointData {
    float xMin = 0, xMax = 0, yMin = 0, yMax = 0;

    FIELDS(RecoilPointData, xMin, xMax, yMin, yMax)
};

/// The kicks of a series of shots.
struct WeaponRecoilCurveData {
    int32_t recoilCurveId = 0;
    std::vector<RecoilPointData> recoilPointDatas;
    /// How fast the view comes back, in pixels a second.
    float recoverSpeed = 0;
    /// Seconds without a shot after which the series begins anew.
    float resetInterval = 0;
    /// How many seconds a kick takes.
    float animTime = 0.2f;

    FIELDS(WeaponRecoilCurveData, recoilCurveId, recoilPointDatas, recoverSpeed, resetInterval, animTime)
};

/// The asset with the recoil of all weapons.
struct WeaponRecoilCurvesConfig {
    std::vector<WeaponRecoilCurveData> weaponRecoilCurves;

    FIELDS(WeaponRecoilCurvesConfig, weaponRecoilCurves)
};

}  // namespace Quillory
