#pragma once

#include "ui/framework/listeners/SingleTouchScrollRect.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// A scroll view that comes to rest on whole pages, with a pip for each. A pip's look 1 is lit.
class PageTouchScrollRect final : public SingleTouchScrollRect {
public:
    /// What the pips are made of: they come from the pool of the path or, without one, are copies of the object.
    Ref<TagStateOperation> pageCellObj;
    std::string pageCellObjPath;
    Ref<Transform> pageCellParentTrfs;
    /// Seconds in which the view snaps to a page.
    float restoreTime = 0.1f;

    FIELDS_AND_BASE(PageTouchScrollRect, ScrollRect, pageCellObj, pageCellObjPath, pageCellParentTrfs, restoreTime)

    void InitPageCell(int32_t count, float heightOrWidth);
    void UninitPageCell();
    /// The page that is shown; -1 without pages.
    int32_t PageNum() const { return pageNum; }

    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;
    void LateUpdate() override;

private:
    Axis PageAxis() const { return horizontal ? Axis::Horizontal : Axis::Vertical; }
    /// Adds a pip; false when there is nothing to make one of.
    bool AddPip();
    void _checkPageNum();

    std::vector<Ref<TagStateOperation>> pageCellObjs;
    std::vector<HudPiece> mLentPips;
    float m_heightOrWidth = 100;
    int32_t pageNum = 0, pageCount = 1;
    /// How many seconds the snap has taken so far, and its way.
    float moveTime = 0;
    float startNormalizedPosition = 0, endNormalizedPosition = 0;
};

}  // namespace Quillory
