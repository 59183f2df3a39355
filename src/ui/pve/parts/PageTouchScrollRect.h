#pragma once

#include "ui/framework/listeners/SingleTouchScrollRect.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

/// A scroll view that snaps to whole pages. There is a dot for each page. The visible page's dot is in state 1, all
/// others are in state 0.
class PageTouchScrollRect final : public SingleTouchScrollRect {
public:
    /// Template for the dots that indicate the current page. Only used if `pageCellObjPath` is empty.
    Ref<TagStateOperation> pageCellObj;
    /// Path of the template for the dots that indicate the current page. If set, the dots are taken from a pool.
    std::string pageCellObjPath;
    Ref<Transform> pageCellParentTrfs;
    /// How long it takes to snap to a page, in seconds.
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
    /// Adds a dot. Returns false if there is no template for it.
    bool AddPageDot();
    void _checkPageNum();

    std::vector<Ref<TagStateOperation>> pageCellObjs;
    std::vector<PooledUIObject> mPooledDots;
    float m_heightOrWidth = 100;
    int32_t pageNum = 0, pageCount = 1;
    /// Seconds since the view started snapping to a page.
    float moveTime = 0;
    /// Scroll positions at the start and end of the snap.
    float startNormalizedPosition = 0, endNormalizedPosition = 0;
};

}  // namespace Quillory
