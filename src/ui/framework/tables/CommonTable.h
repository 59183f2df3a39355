#pragma once

#include "engine/content/ObjectTemplate.h"
#include "engine/tween/Tween.h"
#include "ui/framework/listeners/SingleTouchScrollRect.h"

namespace Quillory {

/// A list in which every row keeps its cell, filled by the scripts. Along x it can run as an endless carousel.
class CommonTable final : public Component {
public:
    static constexpr int kMostCells = 10'000;

    /// The parent of the cells; without one, the table's own object is.
    Ref<RectTransform> m_content;
    /// The table's scroll view. Unless one is named, it is that of the own object.
    Ref<SingleTouchScrollRect> m_singleTouchScrollRect;

    FIELDS(CommonTable, m_content, m_singleTouchScrollRect)

    /// `getTableWidth` gives the length of the content; in a carousel also that of one step.
    void Init(const std::string& cellObjPath, int cellCount,
              const OwnedDelegate<void(Transform&, int)>& getCellForRowFunc, bool asix_x,
              const OwnedDelegate<float()>& getTableWidth);
    bool Inited() const { return m_init; }
    /// Fills the rows, which count from 1. A negative count keeps the last one.
    void Refresh(int count);
    /// Fills one cell; its place counts from 0, and is passed on so.
    void UpdateInternal(int index);

    void ScrollToPos(float value);
    /// Scrolls to a position, at 800 units a second.
    Tween ScrollToPosAnim(float value, const OwnedDelegate<void()>& func);
    void SetSlide(bool value);

    /// Sets what each step of the carousel calls for each cell: its place from 1, and how far the cells have turned.
    void SetUpdateCallback(const OwnedDelegate<void(Transform&, int, int)>& func) { m_update_callback = func; }
    void ScrollToIndex(const OwnedDelegate<void()>& end_callback, int index, float speed);
    void ResetLoop();
    /// Takes a step of the carousel if the content has moved far enough.
    void ForceUpdate();

protected:
    void Update() override;
    void OnDestroy() override;

private:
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

    int m_loop_Index = 0;
    /// How many whole cells are still to pass.
    int64_t m_offset = 0;
    float m_speed = 0;
    OwnedDelegate<void(Transform&, int, int)> m_update_callback;
    OwnedDelegate<void()> m_end_callback;
};

}  // namespace Quillory
