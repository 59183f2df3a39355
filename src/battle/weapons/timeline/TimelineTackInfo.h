#pragma once

#include "engine/timeline/VirtualCamera.h"

namespace Quillory {

/// The camera shots of an opening sequence. Attached to the object that contains the timeline.
class TimelineTackInfo final : public Component {
public:
    /// One shot for each camp. Used in modes that don't have exactly two camps.
    std::vector<Ref<VirtualCamera>> campShotList;
    Ref<VirtualCamera> sceneShot;
    /// For modes with two camps: `myCampShot` shows camp 1, `tarCampShot` shows camp 2. The shot of the player's
    /// opponents is played first.
    Ref<VirtualCamera> myCampShot, tarCampShot;

    FIELDS(TimelineTackInfo, campShotList, sceneShot, myCampShot, tarCampShot)
};

}  // namespace Quillory
