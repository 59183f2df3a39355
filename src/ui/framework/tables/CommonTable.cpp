#include "ui/framework/tables/CommonTable.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/LayoutRebuilder.h"
#include "ui/framework/texts/TMPTextProxy.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

void CommonTable::Init(const std::string& cellObjPath, int cellCount,
                       const OwnedDelegate<void(Transform&, int)>& getCellForRowFunc, bool asix_x,
                       const OwnedDelegate<float()>& getTableWidth) {
    m_cellObj = AssetPaths::Load<ObjectTemplate>(cellObjPath);
    if (!m_cellObj) Debug::LogError(cellObjPath);
    m_GetCellForRowInTableView = getCellForRowFunc;
    m_GetTableWidth = getTableWidth;
    m_axix_x = asix_x;
    Refresh(cellCount);
    m_init = true;
}

template <class Fill>
void CommonTable::ShowCells(Fill&& fill) {
    for (int k = 0; k < std::ssize(m_cellObjList); ++k) {
        const Ref<SceneObject> cell = m_cellObjList[k];
        SetActiveExt(cell.Get(), k < m_cellCount);
        if (cell && k < m_cellCount && m_GetCellForRowInTableView) fill(cell->GetTransform(), k + 1);
    }
}

void CommonTable::Refresh(int count) {
    if (count > kMaxCells) return Debug::LogError("CommonTable {0}: {1} cells are too many", Object().Name(), count);

    // Create the missing cells. Surplus cells are kept, and hidden by `ShowCells`.
    if (count >= 0) {
        m_cellCount = count;
        if (!m_cellObj) return;
        while (std::ssize(m_cellObjList) < m_cellCount) {
            SceneObject& cell = m_cellObj->Instantiate(m_content ? &m_content->GetTransform() : &GetTransform());
            TMPTextProxy::CreateTextFromPool(&cell);
            m_cellObjList.emplace_back(&cell);
        }
    }

    // A script determines the length of the content.
    if (m_content && m_GetTableWidth.Alive()) {
        const float length = m_GetTableWidth.CallOr(0);
        // The script may have destroyed the content.
        if (!m_content) return;
        const Vector2 size = m_content->SizeDelta();
        m_content->SetSizeDelta(m_axix_x ? Vector2{length, size.y} : Vector2{size.x, length});
    }
    ShowCells([this](Transform& cell, int row) { m_GetCellForRowInTableView(cell, row); });
}

void CommonTable::UpdateInternal(int index) {
    if (size_t(index) >= m_cellObjList.size() || !m_cellObjList[index]) return;
    m_GetCellForRowInTableView(m_cellObjList[index]->GetTransform(), index);
}

void CommonTable::ScrollToPos(float value) {
    if (!m_content) return;
    const Vector2 at = m_content->AnchoredPosition();
    m_content->SetAnchoredPosition(m_axix_x ? Vector2{value, at.y} : Vector2{at.x, value});
}

Tween CommonTable::ScrollToPosAnim(float value, const OwnedDelegate<void()>& func) {
    if (!m_content) return {};
    const float from = m_axix_x ? m_content->AnchoredPosition().x : m_content->AnchoredPosition().y;
    return Tween::Float(from, value, std::abs(value - from) / 400 * 0.5f, Bind<&CommonTable::ScrollToPos>(this))
        .SetEase(Ease::InOutQuad)
        .OnComplete({this, [func] { func(); }});
}

void CommonTable::SetSlide(bool value) {
    if (!m_singleTouchScrollRect) m_singleTouchScrollRect = GetComponent<SingleTouchScrollRect>();
    if (ScrollRect* view = m_singleTouchScrollRect.Get()) (m_axix_x ? view->horizontal : view->vertical) = value;
}

void CommonTable::ScrollToIndex(const OwnedDelegate<void()>& end_callback, int index, float speed) {
    m_end_callback = end_callback;
    m_offset = int64_t(index) - m_loop_Index;
    if (m_offset < 0) m_offset += std::ssize(m_cellObjList);
    m_speed = speed;
    if (m_offset == 0) m_end_callback();
}

void CommonTable::Update() {
    if (m_offset <= 0 || !m_content || !m_GetTableWidth || m_cellObjList.empty()) return;
    Transform& content = m_content->GetTransform();
    content.SetLocalPosition(content.LocalPosition() - Vector3{m_speed * Time::DeltaTime(), 0, 0});
    ForceUpdate();
}

void CommonTable::ForceUpdate() {
    // In a carousel, scripts return the distance of one step here, not the length of the whole content.
    const float step = m_GetTableWidth.CallOr(0);
    if (!m_GetTableWidth.Alive() || !m_content || m_cellObjList.empty()) return;
    Transform& content = m_content->GetTransform();
    if (std::abs(content.LocalPosition().x) < step) return;

    // The first cell has moved out of view on the left. Append it on the right, and move the content back by the length
    // of a step, so that the other cells stay where they are on the screen.
    m_loop_Index = (m_loop_Index + 1) % static_cast<int>(m_cellObjList.size());
    MoveFirstToEnd();
    content.SetLocalPosition({content.LocalPosition().x + step, content.LocalPosition().y, 0});
    LayoutRebuilder::RebuildNow(*m_content);

    // `ScrollToIndex` has set the number of steps to the target.
    const bool reachesTarget = m_offset == 1;
    if (m_offset > 0) --m_offset;
    if (reachesTarget) m_end_callback();
    if (!m_update_callback) return;
    ShowCells([this](Transform& cell, int position) { m_update_callback(cell, position, m_loop_Index); });
}

void CommonTable::MoveFirstToEnd() {
    if (m_cellObjList.front()) m_cellObjList.front()->GetTransform().SetSiblingIndex(SIZE_MAX);
    std::ranges::rotate(m_cellObjList, m_cellObjList.begin() + 1);
}

void CommonTable::ResetLoop() {
    if (m_loop_Index == 0) return;
    for (auto steps = std::exchange(m_loop_Index, 0); steps < std::ssize(m_cellObjList); ++steps) MoveFirstToEnd();
    if (m_content) m_content->GetTransform().SetLocalPosition({0, m_content->GetTransform().LocalPosition().y, 0});
}

void CommonTable::OnDestroy() {
    for (const Ref<SceneObject>& cell : std::exchange(m_cellObjList, {})) {
        TMPTextProxy::ReturnTextToPool(cell.Get());
        if (cell) cell->DestroyImmediate();
    }
    m_cellObj = nullptr;
    m_init = false;
}

REGISTER_COMPONENT(CommonTable)

SCRIPT_CLASS(CommonTable) {
    exports.Function<&CommonTable::Init>();
    exports.Function<&CommonTable::Refresh>();
    exports.Function<&CommonTable::UpdateInternal>();
    exports.Function<&CommonTable::ScrollToPos>();
    exports.Function<&CommonTable::ScrollToPosAnim>();
    exports.Function<&CommonTable::SetSlide>();
    exports.Function<&CommonTable::ResetLoop>();
    exports.Function<&CommonTable::ForceUpdate>();
    exports.Function<&CommonTable::SetUpdateCallback>();
    exports.Function<&CommonTable::ScrollToIndex>();
    exports.Property<&CommonTable::m_content>();
    exports.Property<&CommonTable::m_singleTouchScrollRect>();
    exports.Property<&CommonTable::Inited>("Inited");
}

}  // namespace Quillory
