#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/tween/Tween.h"
#include "ui/framework/tables/LuaTableSource.h"

namespace Quillory {

/// A table for use in scripts. All of its cells are copies of the same template. Also reports when the view stops
/// scrolling after a drag.
class LuaTableViewController final : public LuaTableSource, public IBeginDragHandler, public IEndDragHandler {
public:
    Ref<LuaTableViewCell> m_CellObj;
    /// Speed, in units per second, below which the view counts as stopped.
    float m_scrollStopThreshold = 0.5f;

    FIELDS_AND_BASE(LuaTableViewController, LuaTableSource, m_CellObj, m_scrollStopThreshold)

    void Init(const HeightFunc& setWidthOrHeightFunc, const CountFunc& getNumberFunc, const CellFunc& getCellForRowFunc,
              const OwnedDelegate<void(float)>& onBeforeScrollingStop) {
        need(m_CellObj.Get(), "cell template").Object().SetActive(false);
        ConnectTable(setWidthOrHeightFunc, getNumberFunc, getCellForRowFunc);
        m_OnBeforeScrollingStop = onBeforeScrollingStop;
    }

    /// Each call adds another listener, but all of them call the most recently set function.
    void SetOnCellVisibilityChanged(const OwnedDelegate<void(int, bool)>& changed) {
        if (!m_tableView || !changed) return;
        m_OnCellVisibilityChanged = changed;
        m_tableView->onCellVisibilityChanged.AddListener(Bind<&LuaTableViewController::OnCellVisibilityChanged>(this));
    }

    void OnCellVisibilityChanged(int row, bool visible) { m_OnCellVisibilityChanged(row, visible); }

    void Refresh() override {
        if (Object().ActiveInHierarchy()) LuaTableSource::Refresh();
    }
    void ScrollToPos(float position) override {
        if (Object().ActiveInHierarchy()) LuaTableSource::ScrollToPos(position);
    }
    float GetScrollPos() const { return m_tableView ? m_tableView->ScrollPosition() : 0; }
    float GetCurSpeed() const { return std::abs(m_curSpeed); }
    LuaTableViewCell* GetCellObject() const { return m_CellObj.Get(); }

    void TweenScrollToPosX(float x) { AnimateScroll(x, 0.5f); }
    void TweenScrollMoveX(float offset) {
        if (ScrollRect* view = m_tableView->GetScrollRect()) view->StopMovement();
        AnimateScroll(Content().LocalPosition().x + offset, 0.3f);
    }

    void OnBeginDrag(PointerEventData&) override { m_isDragging = true; }
    void OnEndDrag(PointerEventData&) override {
        m_isDragging = false;
        mJustReleased = true;
    }

private:
    LuaTableViewCell& TemplateOf(int) override { return *m_CellObj; }
    Transform& Content() const { return need(m_tableView->Content(), "content of the table").GetTransform(); }

    void AnimateScroll(float x, float seconds) const {
        Transform& content = Content();
        const auto setX = [&content](float now) {
            content.SetLocalPosition({now, content.LocalPosition().y, content.LocalPosition().z});
        };
        Tween::Float(content.LocalPosition().x, x, seconds, {&content, setX}).SetEase(Ease::Linear);
    }

    void Update() override {
        LuaTableSource::Update();
        if (Time::DeltaTime() <= 0) return;
        const float position = GetScrollPos();
        m_curSpeed = (position - std::exchange(m_lastScrollY, position)) / Time::DeltaTime();
        // Skip the frame in which the drag ends. The list doesn't move on its own until the next frame, so it would
        // count as stopped.
        if (std::exchange(mJustReleased, false) || m_isDragging || GetCurSpeed() >= m_scrollStopThreshold) return;
        m_isDragging = true;
        m_OnBeforeScrollingStop(position);
    }

    OwnedDelegate<void(int, bool)> m_OnCellVisibilityChanged;
    OwnedDelegate<void(float)> m_OnBeforeScrollingStop;
    float m_lastScrollY = 0;
    float m_curSpeed = 0;
    /// True during a drag. Also true after the end of the scrolling has been reported, so that it isn't reported again.
    bool m_isDragging = true;
    bool mJustReleased = false;
};

REGISTER_COMPONENT(LuaTableViewController)

SCRIPT_CLASS(LuaTableViewController) {
    exports.Function<&LuaTableViewController::Init>();
    exports.Function<&LuaTableViewController::SetOnCellVisibilityChanged>();
    exports.Function<&LuaTableViewController::OnCellVisibilityChanged>();
    exports.Function<&LuaTableViewController::GetScrollPos>();
    exports.Function<&LuaTableViewController::GetCurSpeed>();
    exports.Function<&LuaTableViewController::TweenScrollToPosX>();
    exports.Function<&LuaTableViewController::TweenScrollMoveX>();
    exports.Function<&LuaTableViewController::GetCellObject>();
    // Scripts have no `PointerEventData` to pass, and these functions don't read it.
    exports.Function<[](LuaTableViewController& self) {
        PointerEventData none;
        self.OnBeginDrag(none);
    }>("OnBeginDrag");
    exports.Function<[](LuaTableViewController& self) {
        PointerEventData none;
        self.OnEndDrag(none);
    }>("OnEndDrag");
}

}  // namespace Quillory
