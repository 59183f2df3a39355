#pragma once

#include "engine/content/FieldList.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

/// Pushes a panel up so that its bottom stays above a line, until it is switched off.
class UILimitScreen final : public Component {
public:
    /// The line, a marker at the panel's bottom, and the panel.
    Ref<Transform> bottomLimt, limitUIBottom, limitUI;
    /// The panel's fitter. With one, layouts are rebuilt before the panel is measured.
    Ref<ContentSizeFitter> contentSizeFitter;

    FIELDS(UILimitScreen, bottomLimt, limitUIBottom, limitUI, contentSizeFitter)

    void Limit();
    /// Shows the object, and pushes the panel up if need be.
    void LimitUI2Screen(SceneObject& object);

private:
    void OnDisable() override;

    float mShift = 0;
    std::optional<std::vector<Ref<RectTransform>>> rects;
};

}  // namespace Quillory
