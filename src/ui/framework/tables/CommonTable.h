#pragma once

#include "engine/content/ObjectTemplate.h"
#include "engine/tween/Tween.h"
#include "ui/framework/listeners/SingleTouchScrollRect.h"

namespace Quillory {

/// A list in which every row has its own cell, filled by scripts. A horizontal list can also work as an endless
/// carousel, which only moves to the left. Don't give a carousel a scroll view: players could drag it to the right, and
/// the cells would disappear. The local x of its content must be 0 at the start.
class CommonTable final : public Component {
public:
    static constexpr int kMaxCells = 10'000;

    /// Parent of the cells. Defaults to the table's own object.
    Ref<RectTransform> m_content;
    /// The table's scroll view. Defaults to the one on this object.
    Ref<SingleTouchScrollRect> m_singleTouchScrollRect;

    FIELDS(CommonTable, m_content, m_singleTouchScrollRect)

    /// `getTableWidth` returns the content's length. In a carousel, this is also the distance of one step.
    void Init(const std::string& cellObjPath, int cellCount,
              const OwnedDelegate<void(Transform&, int)>& getCellForRowFunc, bool asix_x,
              const OwnedDelegate<float()>& getTableWidth);
    bool Inited() const { return m_init; }
    /// Fills the first `count` cells and hides the others. The callback receives each cell with its row, counted from
    /// 1. If `count` is negative, the number of cells stays the same.
    void Refresh(int count);
    /// Fills a single cell. `index` is counted from 0, and is passed to the callback unchanged.
    void UpdateInternal(int index);

    void ScrollToPos(float value);
    /// Scrolls to a position at 800 units per second, then calls `func`.
    Tween ScrollToPosAnim(float value, const OwnedDelegate<void()>& func);
    void SetSlide(bool value);

    /// Sets a function to call for each cell after every step of the carousel. It receives the cell, the cell's current
    /// position (from 1), and the number of steps by which the cells have been rotated.
    void SetUpdateCallback(const OwnedDelegate<void(Transform&, int, int)>& func) { m_update_callback = func; }
    /// Moves the carousel at `speed` units per second, until the cell with this index is the first one. Then calls
    /// `end_callback`.
    void ScrollToIndex(const OwnedDelegate<void()>& end_callback, int index, float speed);
    /// Moves the carousel back to its start.
    void ResetLoop();
    /// Moves the carousel by one step if the content has moved far enough.
    void ForceUpdate();

protected:
    void Update() override;
    void OnDestroy() override;

private:
    /// Shows the first `m_cellCount` cells, and calls `fill` for each of them. Hides the others.
    template <class Fill>
    void ShowCells(Fill&& fill);
    void MoveFirstToEnd();

    OwnedDelegate<void(Transform&, int)> m_GetCellForRowInTableView;
    OwnedDelegate<float()> m_GetTableWidth;
    bool m_axix_x = false;
    std::shared_ptr<const ObjectTemplate> m_cellObj;
    std::vector<Ref<SceneObject>> m_cellObjList;
    int m_cellCount = 0;
    bool m_init = false;

    /// Number of steps by which the carousel's cells have been rotated.
    int m_loop_Index = 0;
    /// Number of steps left until the carousel reaches its target.
    int64_t m_offset = 0;
    float m_speed = 0;
    OwnedDelegate<void(Transform&, int, int)> m_update_callback;
    OwnedDelegate<void()> m_end_callback;
};

}  // namespace Quillory
