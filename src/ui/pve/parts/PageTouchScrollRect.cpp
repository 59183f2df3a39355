#include "ui/pve/parts/PageTouchScrollRect.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/math/Numbers.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void PageTouchScrollRect::InitPageCell(int32_t count, float heightOrWidth) {
    pageCount = count;
    m_heightOrWidth = heightOrWidth;
    while (std::ssize(pageCellObjs) < count && AddPageDot()) {
    }
    for (int32_t i = 0; i < std::ssize(pageCellObjs); ++i) HudUtil::Show(pageCellObjs[i], i < count);
    _checkPageNum();
}

bool PageTouchScrollRect::AddPageDot() {
    TagStateOperation* dot = nullptr;
    if (!pageCellObjPath.empty()) {
        PooledUIObject pooled(pageCellObjPath, pageCellParentTrfs.Get());
        dot = pooled.GetComponent<TagStateOperation>();
        if (dot) mPooledDots.push_back(std::move(pooled));
    } else if (pageCellObj) {
        dot = Instantiate(pageCellObj->Object(), pageCellParentTrfs.Get()).GetComponent<TagStateOperation>();
    }
    if (!dot) return false;
    dot->GetTransform().SetLocalScale(Vector3::One());
    pageCellObjs.push_back(dot);
    return true;
}

void PageTouchScrollRect::UninitPageCell() {
    for (const auto& dot : std::exchange(pageCellObjs, {})) {
        if (dot && mPooledDots.empty()) dot->Object().Destroy();
    }
    mPooledDots.clear();
}

void PageTouchScrollRect::_checkPageNum() {
    const Vector3 position = Content() ? Content()->GetTransform().LocalPosition() : Vector3();
    // Choose the nearest page. The coordinate decreases by `m_heightOrWidth` with each page.
    const float pages = 0.5f - HudUtil::Ratio(horizontal ? position.x : position.y, m_heightOrWidth);
    pageNum = std::min(std::max(ToInt(std::trunc(pages)), 0), pageCount - 1);
    for (int32_t i = 0; i < std::ssize(pageCellObjs); ++i) HudUtil::SetState(pageCellObjs[i], i == pageNum);
}

void PageTouchScrollRect::OnDrag(PointerEventData& data) {
    SingleTouchScrollRect::OnDrag(data);
    _checkPageNum();
}

void PageTouchScrollRect::OnScroll(PointerEventData& data) {
    SingleTouchScrollRect::OnScroll(data);
    _checkPageNum();
}

void PageTouchScrollRect::OnEndDrag(PointerEventData& data) {
    SingleTouchScrollRect::OnEndDrag(data);
    if (pageCount <= 1) return;
    // `LateUpdate` scrolls to the nearest page.
    endNormalizedPosition = HudUtil::Ratio(pageNum, pageCount - 1);
    startNormalizedPosition = NormalizedPosition(PageAxis());
    moveTime = 0;
    StopMovement();
}

void PageTouchScrollRect::LateUpdate() {
    SingleTouchScrollRect::LateUpdate();
    if (moveTime >= restoreTime || isOnDrag) return;
    moveTime += Time::DeltaTime();
    SetNormalizedPosition(PageAxis(), Lerp(startNormalizedPosition, endNormalizedPosition, moveTime / restoreTime));
}

REGISTER_COMPONENT(PageTouchScrollRect)

}  // namespace Quillory
