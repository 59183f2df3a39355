#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// The recoil of one shot is chosen at random from this range, which is in UI pixels.
struct RecoilPointData {
    float xMin = 0, xMax = 0, yMin = 0, yMax = 0;

    FIELDS(RecoilPointData, xMin, xMax, yMin, yMax)
};

/// Recoil of a series of shots.
struct WeaponRecoilCurveData {
    int32_t recoilCurveId = 0;
    std::vector<RecoilPointData> recoilPointDatas;
    /// Speed at which the view recovers from the recoil, in UI pixels per 1/30 s.
    float recoverSpeed = 0;
    /// If the player doesn't shoot for this many seconds, the next shot uses the first of the `recoilPointDatas` again.
    float resetInterval = 0;
    /// Recoil duration of one shot in seconds.
    float animTime = 0.2f;

    FIELDS(WeaponRecoilCurveData, recoilCurveId, recoilPointDatas, recoverSpeed, resetInterval, animTime)
};

/// Asset that contains the recoil of all weapons.
struct WeaponRecoilCurvesConfig {
    std::vector<WeaponRecoilCurveData> weaponRecoilCurves;

    FIELDS(WeaponRecoilCurvesConfig, weaponRecoilCurves)
};

}  // namespace Quillory
