/*
 * Looks up the component's rectangle on first use and keeps it, and forwards layout requests to
 * `LayoutRebuilder`.
 */
#include "engine/ui/UIBehaviour.h"

#include "engine/ui/LayoutRebuilder.h"

namespace Quillory {

RectTransform& UIBehaviour::Rectangle() const {
    if (!mRectangle) {
        RectTransform& rectangle = RectTransform::Require(Object());
        mRectangle = &rectangle;
        return rectangle;
    }
    return *mRectangle;
}

void UIBehaviour::MarkLayout() const {
    // Calling `Rectangle` here instead would add a missing rectangle.
    if (RectTransform* rectangle = RectTransform::Of(GetTransform())) LayoutRebuilder::Mark(*rectangle);
}

}  // namespace Quillory
