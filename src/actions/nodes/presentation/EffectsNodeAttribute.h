#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "battle/PVE2GamePlayConstant.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Which effect a node shows, and where.
struct EffectsNodeAttribute : ActionNodeAttribute {
    std::string SpecilPath;
    /// The effect's offset along the actor's axes, in metres.
    Vector3 posoffset;
    Vector3 scale = Vector3::One();
    /// The effect shows at the action's position in place of the actor's.
    bool bOther = false;
    /// The effect stays with the actor, or at that position.
    bool bRefreshPos = true;
    /// Stored, and never read.
    bool bRefreshFollow = false;
    bool bGetGroundPos = false;
    bool bFollowLocalPlayer = false;
    /// The effect hangs in the HUD.
    bool bUIFx = false;
    /// The effect stands `nCameraPosFwdOffset` metres in front of the camera.
    bool bCameraPos = false;
    float nCameraPosFwdOffset = 2;
    bool bFollowTransformScale = false;
    /// The effect's scale is that of the action's buff level.
    bool bEnableScaleLevelConfig = false;
    std::vector<float> scaleLevelConfig =
        std::vector<float>(std::clamp(PVE2GamePlayConstant::Get().MaxSkillLevel, 0, 100));
    /// The node lasts as long as the action says, if it does.
    bool bDurationFollowActionData = false;
    /// The effect's turn in degrees about the actor's right axis, then about his up axis.
    Vector2 offsetAngle;
    /// Starts the animations inside the effect.
    bool isPlayAnim = false;
    /// Milliseconds until the effect shows; only with `bOther`.
    int32_t delayTime = 0;

    FIELDS(EffectsNodeAttribute, SpecilPath, posoffset, scale, bOther, bRefreshPos, bRefreshFollow, bGetGroundPos,
           bFollowLocalPlayer, bUIFx, bCameraPos, nCameraPosFwdOffset, bFollowTransformScale, bEnableScaleLevelConfig,
           scaleLevelConfig, bDurationFollowActionData, offsetAngle, isPlayAnim, delayTime)
};

}  // namespace Quillory
