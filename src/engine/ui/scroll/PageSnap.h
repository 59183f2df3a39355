#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// Beside a scroll view whose content has one active child a page, all of one size: after a drag it glides to the
/// nearest page, after a flick to the next. Pages count from the left, or from the top.
class PageSnap final : public UIBehaviour, public IBeginDragHandler, public IDragHandler, public IEndDragHandler {
public:
    /// Units a second from which a drag is a flick.
    float flickSpeed = 400;
    /// The seconds of a glide.
    float glideTime = 0.25f;
    UIEvent<int> onPageChanged;

    FIELDS(PageSnap, flickSpeed, glideTime, onPageChanged)

    int PageCount() const;
    /// Where it stands, or glides to.
    int Page() const { return mPage; }
    void GoToPage(int page, bool glide = true);

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData&) override {}
    void OnEndDrag(PointerEventData& data) override;

protected:
    void Update() override;

private:
    /// In pages, with its fraction.
    float Place(const ScrollRect& scroll) const;
    void SetPlace(ScrollRect& scroll, float place) const;

    int mPage = 0;
    float mGlideFrom = 0;
    /// None while it does not glide.
    std::optional<float> mGlided;
    /// The page is chosen once the view has heard of the release too.
    bool mReleased = false;
};

}  // namespace Quillory
