#pragma once

#include "ui/framework/listeners/SingleTouchScrollRect.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// A scroll view that snaps to whole pages. Below it, there is a row of dots (pips), one per page. The pip of the
/// visible page is in state 1, all others in state 0.
class PageTouchScrollRect final : public SingleTouchScrollRect {
public:
    /// The template for the pips. Only used if `pageCellObjPath` is empty.
    Ref<TagStateOperation> pageCellObj;
    /// Path of a template for the pips, which are then taken from its pool.
    std::string pageCellObjPath;
    Ref<Transform> pageCellParentTrfs;
    /// How long the view takes to snap to a page, in seconds.
    float restoreTime = 0.1f;

    FIELDS_AND_BASE(PageTouchScrollRect, ScrollRect, pageCellObj, pageCellObjPath, pageCellParentTrfs, restoreTime)

    void InitPageCell(int32_t count, float heightOrWidth);
    void UninitPageCell();
    /// Returns the index of the visible page; -1 if there are no pages.
    int32_t PageNum() const { return pageNum; }

    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;
    void LateUpdate() override;

private:
    Axis PageAxis() const { return horizontal ? Axis::Horizontal : Axis::Vertical; }
    /// Adds a pip. Returns false if there is no template for it.
    bool AddPageDot();
    void _checkPageNum();

    std::vector<Ref<TagStateOperation>> pageCellObjs;
    std::vector<HudPiece> mPooledDots;
    float m_heightOrWidth = 100;
    int32_t pageNum = 0, pageCount = 1;
    /// Seconds since the view started to snap to a page.
    float moveTime = 0;
    /// Scroll positions where the snap starts and ends.
    float startNormalizedPosition = 0, endNormalizedPosition = 0;
};

}  // namespace Quillory
