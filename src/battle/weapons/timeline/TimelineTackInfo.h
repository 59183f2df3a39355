#pragma once

#include "engine/timeline/VirtualCamera.h"

namespace Quillory {

/// The shots of an opening; beside its timeline.
class TimelineTackInfo final : public Component {
public:
    /// The shots of the camps, one for each, in modes with more or fewer than two.
    std::vector<Ref<VirtualCamera>> campShotList;
    Ref<VirtualCamera> sceneShot;
    /// The shots of the first and the second of two camps. A player sees his opponents first.
    Ref<VirtualCamera> myCampShot, tarCampShot;

    FIELDS(TimelineTackInfo, campShotList, sceneShot, myCampShot, tarCampShot)
};

}  // namespace Quillory
