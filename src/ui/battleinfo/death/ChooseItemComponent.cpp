/*
 * Keeps track of the selected item and scrolls the list in proportion to the item's place in it.
 */
#include "ui/battleinfo/death/ChooseItemComponent.h"

namespace Quillory {

bool ChooseItemComponent::SetCurrent(SceneObject* item, bool force) {
    if (!force && item == CurrentObj.Get()) return false;
    // During the callback, `CurrentObj` still holds the previous item.
    const Ref<SceneObject> chosen = item;
    SetCurrentCallBack(CurrentObj.Get(), item);
    CurrentObj = chosen;
    return true;
}

void ChooseItemComponent::AutoSetContentPosByCurrent() {
    if (!Content || !mScrollRect) return;
    if (!CurrentObj) return Content->SetAnchoredPosition({});
    const float width = Content->Size().x;
    m_IsNeedAutoSetPos = std::abs(width) < 0.001f;
    if (m_IsNeedAutoSetPos) return;
    const float scrollRange = std::max(width - mScrollRect->Rectangle().Size().x, 0.0f);
    const auto position = static_cast<float>(CurrentObj->GetTransform().SiblingIndex() + 1);
    const auto count = static_cast<float>(std::max<size_t>(Content->GetTransform().ChildCount(), 1));
    // With a content width of 1000 and a viewport of 600, the range is 400; the second of four
    // items gives 2 / 4 * 400, so x is -200.
    Content->SetAnchoredPosition({-position / count * scrollRange, 0});
}

void ChooseItemComponent::UpdateForAutoSetPos() {
    if (m_IsNeedAutoSetPos) AutoSetContentPosByCurrent();
}

}  // namespace Quillory
