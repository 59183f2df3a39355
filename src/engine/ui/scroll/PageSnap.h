#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// Makes the scroll view on its object snap to pages: after a drag to the nearest one, after a flick to the next. Each
/// active child of the content is a page, and all have the same size. The first page is the leftmost or topmost.
class PageSnap final : public UIBehaviour, public IBeginDragHandler, public IDragHandler, public IEndDragHandler {
public:
    /// Minimum speed of a flick, in units per second.
    float flickSpeed = 400;
    /// Duration of the movement to a page, in seconds.
    float glideTime = 0.25f;
    UIEvent<int> onPageChanged;

    FIELDS(PageSnap, flickSpeed, glideTime, onPageChanged)

    int PageCount() const;
    /// Returns the current page or, during a movement, the target page.
    int Page() const { return mPage; }
    void GoToPage(int page, bool glide = true);

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData&) override {}
    void OnEndDrag(PointerEventData& data) override;

protected:
    void Update() override;

private:
    /// Returns the scroll position in pages, with fractions.
    float PagePosition(const ScrollRect& scroll) const;
    void SetPagePosition(ScrollRect& scroll, float place) const;

    int mPage = 0;
    float mGlideFrom = 0;
    /// Seconds since the start of the movement to a page; empty if there is none.
    std::optional<float> mGlideSeconds;
    /// Whether a drag has ended. `Update` then chooses the page, after the scroll view has also handled the release.
    bool mReleased = false;
};

}  // namespace Quillory
