#include "ui/hud/models/PointSelectorModel.h"

namespace Quillory {

PointSelectorModel::PointSelectorModel(int32_t localIndex, int32_t localCamp,
                                       const std::vector<SelectorData>& selectors)
    : localPlayerIndex(localIndex), localPlayerCampId(localCamp) {
    for (const SelectorData& selector : selectors) {
        const auto [kept, isNew] = pointSelectors.emplace(selector.playerIndex, selector);
        if (isNew) InitTeamerInfo(kept->second);
    }
}

void PointSelectorModel::InitTeamerInfo(SelectorData& selector) {
    if (selector.camp != localPlayerCampId) return;
    selector.isTeamer = true;
    playerTeamers.push_back(&selector);
    teamerIndexs[selector.playerIndex] = static_cast<int32_t>(playerTeamers.size());
}

}  // namespace Quillory
