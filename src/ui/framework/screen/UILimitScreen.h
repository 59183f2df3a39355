#pragma once

#include "engine/content/FieldList.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

/// Moves a panel up so that it doesn't extend below a line. Disabling the component undoes this.
class UILimitScreen final : public Component {
public:
    /// `limitUI` is the panel to move, `limitUIBottom` marks its bottom edge, and `bottomLimt` is the line that it must
    /// not cross.
    Ref<Transform> bottomLimt, limitUIBottom, limitUI;
    /// The panel's content size fitter. If set, layouts are rebuilt before the panel is measured.
    Ref<ContentSizeFitter> contentSizeFitter;

    FIELDS(UILimitScreen, bottomLimt, limitUIBottom, limitUI, contentSizeFitter)

    /// If the panel `limitUI` extends below `bottomLimt`, moves the panel up.
    void Limit();
    /// Shows the object, and calls `Limit`, which moves the panel up if it is too low.
    void LimitUI2Screen(SceneObject& object);

private:
    void OnDisable() override;

    /// How far the panel has been moved up.
    float mShift = 0;
    /// The rectangles of the object passed to `LimitUI2Screen` and of its descendants. Collected by the first call.
    std::optional<std::vector<Ref<RectTransform>>> rects;
};

}  // namespace Quillory
