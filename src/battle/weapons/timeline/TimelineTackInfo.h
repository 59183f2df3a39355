#pragma once

#include "engine/timeline/VirtualCamera.h"

namespace Quillory {

/// The shots of an opening; beside its timeline.
class TimelineTackInfo final : public Component {
public:
    /// One for each camp, in modes with more or fewer than two.
    std::vector<Ref<VirtualCamera>> campShotList;
    Ref<VirtualCamera> sceneShot;
    /// With two camps: the first one's and the second one's. A player sees his opponents first.
    Ref<VirtualCamera> myCampShot, tarCampShot;

    FIELDS(TimelineTackInfo, campShotList, sceneShot, myCampShot, tarCampShot)
};

}  // namespace Quillory
