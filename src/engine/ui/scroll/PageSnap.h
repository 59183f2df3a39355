#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// Add this component to a scroll view to make it snap to pages: to the nearest page after a drag, and to the next one
/// after a flick. Each active child of the content is a page, and all must have the same size. The first page is the
/// leftmost or topmost.
class PageSnap final : public UIBehaviour, public IBeginDragHandler, public IDragHandler, public IEndDragHandler {
public:
    /// Minimum speed of a flick, in units per second.
    float flickSpeed = 400;
    /// Duration of the movement to a page, in seconds.
    float glideTime = 0.25f;
    UIEvent<int> onPageChanged;

    FIELDS(PageSnap, flickSpeed, glideTime, onPageChanged)

    int PageCount() const;
    /// Returns the current page. While the view is moving to another page, returns the new one.
    int Page() const { return mPage; }
    void GoToPage(int page, bool glide = true);

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData&) override {}
    void OnEndDrag(PointerEventData& data) override;

protected:
    void Update() override;

private:
    /// Returns the scroll position in pages; 1.5 is halfway between pages 1 and 2.
    float PagePosition(const ScrollRect& scroll) const;
    void SetPagePosition(ScrollRect& scroll, float position) const;
    /// Returns the page to move to after a drag: the next one after a flick, otherwise the nearest one.
    int PageAfterDrag(const ScrollRect& scroll) const;

    int mPage = 0;
    float mGlideFrom = 0;
    /// Seconds since the view started moving to a page; not set while it isn't moving.
    std::optional<float> mGlideSeconds;
    /// Whether a drag has just ended. `Update` then chooses the page, because the scroll view must handle the release
    /// first.
    bool mReleased = false;
};

}  // namespace Quillory
