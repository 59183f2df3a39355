#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

/// Each time this component is enabled, updates `conTentSizeFilter` and all content size fitters below it.
class UIContentSizeFilterForceRefresh final : public Component {
public:
    FIELDS(UIContentSizeFilterForceRefresh, conTentSizeFilter, bHorizontal)

    void OnRefresh() {
        if (!conTentSizeFilter) return;
        if (rects.empty()) {
            const auto below =
                conTentSizeFilter->Object().GetComponentsInChildren<ContentSizeFitter>(/*withInactive=*/true);
            rects.assign(below.rbegin(), below.rend());
        }
        // Update the innermost fitters first, and `conTentSizeFilter` itself last.
        for (const Ref<ContentSizeFitter>& fitter : rects) {
            if (!fitter) continue;
            fitter->Apply(bHorizontal ? Axis::Horizontal : Axis::Vertical);
            LayoutRebuilder::RebuildNow(fitter->Rectangle());
        }
    }

private:
    void OnEnable() override { OnRefresh(); }

    Ref<ContentSizeFitter> conTentSizeFilter;
    bool bHorizontal = false;
    std::vector<Ref<ContentSizeFitter>> rects;
};

}  // namespace Quillory
