#pragma once

#include "engine/content/FieldList.h"
#include "engine/text/Label.h"
#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

/// A scene's objects and settings for boss entrances.
class TimeLineSceneHelper final : public Component {
public:
    Ref<PlayableDirector> OpenShowDirector, BossShowDirector;
    Ref<Transform> BossStartPosNode, PlayerFinalPosNode, BossFinalPosNode, BossFightAirWallRoot;
    /// Delay before a boss's timeline plays, in seconds.
    float BossTimelinePlayDelayTime = 2.5f;
    Vector3 BossCameraOffset, NormalCameraOffset;
    /// Component that converts the timeline's signals to parameters of the boss's animator.
    Ref<Component> BossAnimatorSignalReceiver;
    Ref<Label> BossNameTxt, BossDescTxt, BossIndexTxt;

    FIELDS(TimeLineSceneHelper, OpenShowDirector, BossShowDirector, BossStartPosNode, PlayerFinalPosNode,
           BossFinalPosNode, BossFightAirWallRoot, BossTimelinePlayDelayTime, BossCameraOffset, NormalCameraOffset,
           BossAnimatorSignalReceiver, BossNameTxt, BossDescTxt, BossIndexTxt)
};

}  // namespace Quillory
