#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "battle/PVE2GamePlayConstant.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Parameters for showing an effect.
struct EffectsNodeAttribute : ActionNodeAttribute {
    std::string SpecilPath;
    /// Offset of the effect in metres, in the actor's local space.
    Vector3 posoffset;
    Vector3 scale = Vector3::One();
    /// Whether the effect appears at `actionPosition` instead of the actor's position.
    bool bOther = false;
    /// Whether the effect follows the actor. If `bOther` is set: whether the effect is moved back to `actionPosition`
    /// in every tick.
    bool bRefreshPos = true;
    /// Not used.
    bool bRefreshFollow = false;
    bool bGetGroundPos = false;
    bool bFollowLocalPlayer = false;
    /// Whether the effect is shown in the HUD.
    bool bUIFx = false;
    /// Whether the effect appears `nCameraPosFwdOffset` metres in front of the camera.
    bool bCameraPos = false;
    float nCameraPosFwdOffset = 2;
    bool bFollowTransformScale = false;
    /// Whether to take the scale from `scaleLevelConfig`, based on the level of the action's buff.
    bool bEnableScaleLevelConfig = false;
    std::vector<float> scaleLevelConfig =
        std::vector<float>(std::clamp(PVE2GamePlayConstant::Get().MaxSkillLevel, 0, 100));
    /// Whether to use the duration of the action instead of that of the node. Ignored if the action has no duration.
    bool bDurationFollowActionData = false;
    /// Rotation of the effect in degrees, first about the actor's right axis, then about its up axis.
    Vector2 offsetAngle;
    /// Whether to play the effect's own animations.
    bool isPlayAnim = false;
    /// Delay in milliseconds before the effect appears. Only used if `bOther` is set.
    int32_t delayTime = 0;

    FIELDS(EffectsNodeAttribute, SpecilPath, posoffset, scale, bOther, bRefreshPos, bRefreshFollow, bGetGroundPos,
           bFollowLocalPlayer, bUIFx, bCameraPos, nCameraPosFwdOffset, bFollowTransformScale, bEnableScaleLevelConfig,
           scaleLevelConfig, bDurationFollowActionData, offsetAngle, isPlayAnim, delayTime)
};

}  // namespace Quillory
