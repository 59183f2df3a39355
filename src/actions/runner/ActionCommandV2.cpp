#include "actions/runner/ActionCommandV2.h"

namespace Quillory {

void ActionCommandV2::Reset() {
    // Restore all defaults, but keep the memory of the lists.
    ActionData& data = actionRequestData.actionData;
    auto targets = std::move(data.targetDatas);
    auto path = std::move(data.motionPath);
    *this = {};
    (data.targetDatas = std::move(targets)).Drop();
    (data.motionPath = std::move(path)).Drop();
}

}  // namespace Quillory
