#include "engine/ui/scroll/PageSnap.h"

#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

int PageSnap::PageCount() const {
    const auto* scroll = GetComponent<ScrollRect>();
    const RectTransform* content = scroll ? scroll->Content() : nullptr;
    if (!content) return 0;
    const auto laidOut = [](const Transform* child) {
        return child->Object().ActiveSelf() && !child->Object().IsDoomed();
    };
    return static_cast<int>(std::ranges::count_if(content->GetTransform().Children(), laidOut));
}

float PageSnap::PagePosition(const ScrollRect& scroll) const {
    const Vector2 position = scroll.NormalizedPosition();
    return (scroll.horizontal ? position.x : 1 - position.y) * float(std::max(PageCount() - 1, 0));
}

void PageSnap::SetPagePosition(ScrollRect& scroll, float position) const {
    const float part = position / float(std::max(PageCount() - 1, 1));
    scroll.SetNormalizedPosition(scroll.horizontal ? Axis::Horizontal : Axis::Vertical,
                                 scroll.horizontal ? part : 1 - part);
}

void PageSnap::GoToPage(int page, bool glide) {
    auto* scroll = GetComponent<ScrollRect>();
    if (!scroll) return;
    page = std::clamp(page, 0, std::max(PageCount() - 1, 0));
    mGlideFrom = PagePosition(*scroll);
    mGlideSeconds = glide ? std::optional(0.0f) : std::nullopt;
    if (!glide) SetPagePosition(*scroll, float(page));
    if (std::exchange(mPage, page) != page) onPageChanged.Invoke(page);
}

void PageSnap::OnBeginDrag(PointerEventData&) {
    mGlideSeconds.reset();
}

void PageSnap::OnEndDrag(PointerEventData&) {
    mReleased = true;
}

int PageSnap::PageAfterDrag(const ScrollRect& scroll) const {
    // To show a later page, the content moves to the left or up.
    const float speed = scroll.horizontal ? -scroll.Velocity().x : scroll.Velocity().y;
    const float position = PagePosition(scroll);
    const bool isFlick = std::abs(speed) >= flickSpeed;
    if (!isFlick) return ToInt(std::round(position));
    return ToInt(speed > 0 ? std::ceil(position) : std::floor(position));
}

// After a drag, chooses the page to show. Then moves the view towards it, frame by frame.
void PageSnap::Update() {
    if (!mReleased && !mGlideSeconds) return;
    auto* scroll = GetComponent<ScrollRect>();
    if (!scroll || scroll->IsDragging()) return;
    if (mReleased) {
        mReleased = false;
        GoToPage(PageAfterDrag(*scroll));
    }

    // A listener of `onPageChanged` may have stopped the movement, or destroyed the view.
    if (!mGlideSeconds || !Alive()) return;
    *mGlideSeconds += Time::UnscaledDeltaTime();
    // Fraction of the time that is left. Squaring it makes the movement slow down towards its end.
    const float timeLeft = glideTime > 0 ? 1 - Clamp01(*mGlideSeconds / glideTime) : 0;
    SetPagePosition(*scroll, Lerp(mGlideFrom, float(mPage), 1 - timeLeft * timeLeft));
    if (timeLeft == 0) mGlideSeconds.reset();
}

REGISTER_COMPONENT(PageSnap)

}  // namespace Quillory
