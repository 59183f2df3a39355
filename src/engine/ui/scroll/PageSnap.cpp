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

float PageSnap::Place(const ScrollRect& scroll) const {
    const Vector2 position = scroll.NormalizedPosition();
    return (scroll.horizontal ? position.x : 1 - position.y) * float(std::max(PageCount() - 1, 0));
}

void PageSnap::SetPlace(ScrollRect& scroll, float place) const {
    const float part = place / float(std::max(PageCount() - 1, 1));
    scroll.SetNormalizedPosition(scroll.horizontal ? Axis::Horizontal : Axis::Vertical,
                                 scroll.horizontal ? part : 1 - part);
}

void PageSnap::GoToPage(int page, bool glide) {
    auto* scroll = GetComponent<ScrollRect>();
    if (!scroll) return;
    page = std::clamp(page, 0, std::max(PageCount() - 1, 0));
    mGlideFrom = Place(*scroll);
    mGlided = glide ? std::optional(0.0f) : std::nullopt;
    if (!glide) SetPlace(*scroll, float(page));
    if (std::exchange(mPage, page) != page) onPageChanged.Invoke(page);
}

void PageSnap::OnBeginDrag(PointerEventData&) {
    mGlided.reset();
}

void PageSnap::OnEndDrag(PointerEventData&) {
    mReleased = true;
}

void PageSnap::Update() {
    if (!mReleased && !mGlided) return;
    auto* scroll = GetComponent<ScrollRect>();
    if (!scroll || scroll->IsDragging()) return;
    if (std::exchange(mReleased, false)) {
        const float onwards = scroll->horizontal ? -scroll->Velocity().x : scroll->Velocity().y;
        const float place = Place(*scroll);
        const bool flick = std::abs(onwards) >= flickSpeed;
        GoToPage(ToInt(!flick ? std::round(place) : onwards > 0 ? std::ceil(place) : std::floor(place)));
    }
    if (!mGlided || !Alive()) return;
    *mGlided += Time::UnscaledDeltaTime();
    const float left = glideTime > 0 ? 1 - Clamp01(*mGlided / glideTime) : 0;
    SetPlace(*scroll, Lerp(mGlideFrom, float(mPage), 1 - left * left));
    if (left == 0) mGlided.reset();
}

REGISTER_COMPONENT(PageSnap)

}  // namespace Quillory
