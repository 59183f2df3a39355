#pragma once

#include "engine/content/FieldList.h"
#include "engine/text/Label.h"
#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

/// What the entrances of bosses need of a scene.
class TimeLineSceneHelper final : public Component {
public:
    Ref<PlayableDirector> OpenShowDirector, BossShowDirector;
    Ref<Transform> BossStartPosNode, PlayerFinalPosNode, BossFinalPosNode, BossFightAirWallRoot;
    /// Seconds until a boss's timeline plays.
    float BossTimelinePlayDelayTime = 2.5f;
    Vector3 BossCameraOffset, NormalCameraOffset;
    /// What turns the timeline's signals into parameters of the boss's animator.
    Ref<Component> BossAnimatorSignalReceiver;
    Ref<Label> BossNameTxt, BossDescTxt, BossIndexTxt;

    FIELDS(TimeLineSceneHelper, OpenShowDirector, BossShowDirector, BossStartPosNode, PlayerFinalPosNode,
           BossFinalPosNode, BossFightAirWallRoot, BossTimelinePlayDelayTime, BossCameraOffset, NormalCameraOffset,
           BossAnimatorSignalReceiver, BossNameTxt, BossDescTxt, BossIndexTxt)
};

}  // namespace Quillory
