#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/LayoutElement.h"
#include "ui/framework/tables/LuaTableSource.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

/// A cell that is only reused for rows of the same type.
class LuaTableViewChatCell final : public LuaTableViewCell {
public:
    std::string type;

    FIELDS(LuaTableViewChatCell, type)

    std::string_view ReuseIdentifier() const override { return type; }
};

/// A table for scripts that has a separate cell template for each kind of message.
class LuaTableViewChatController final : public LuaTableSource {
public:
    /// Cell templates, one per kind of message, starting with kind 1.
    std::vector<Ref<LuaTableViewCell>> m_CellObjs;
    /// Unused. This field only exists because object templates may set it.
    Ref<LayoutElement> m_middleLine;

    FIELDS_AND_BASE(LuaTableViewChatController, LuaTableSource, m_CellObjs, m_middleLine)

    void Init(const HeightFunc& setWidthOrHeightFunc, const CountFunc& getNumberFunc, const CellFunc& getCellForRowFunc,
              const OwnedDelegate<double(int)>& getDataTypeFunc) {
        if (!getDataTypeFunc || m_CellObjs.empty()) throw Error("a chat needs templates and a function for the kind");
        ConnectTable(setWidthOrHeightFunc, getNumberFunc, getCellForRowFunc);
        m_GetDataTypeFunc = getDataTypeFunc;
        for (const Ref<LuaTableViewCell>& cell : m_CellObjs) SetActiveExt(cell ? &cell->Object() : nullptr, false);
    }

    int GetVisibleRowRangeMax() const { return m_tableView ? m_tableView->VisibleRowRange().End() : 0; }
    bool GetIsViewEnd() const { return m_tableView && GetVisibleRowRangeMax() >= m_tableView->TotalRowCount() - 1; }

private:
    LuaTableViewCell& TemplateOf(int row) override {
        if (!m_GetDataTypeFunc.Alive()) throw Error("the chat is not set up");
        const double kind = m_GetDataTypeFunc.CallOr(0, row);
        const int index = ToInt(kind - 1);
        if (size_t(index) < m_CellObjs.size() && m_CellObjs[index]) return *m_CellObjs[index];
        Debug::LogError("{0}: no cell template for the message kind {1}", Object().Name(), kind);
        return *m_CellObjs.front();
    }

    OwnedDelegate<double(int)> m_GetDataTypeFunc;
};

REGISTER_COMPONENT(LuaTableViewChatCell)
REGISTER_COMPONENT(LuaTableViewChatController)

SCRIPT_CLASS(LuaTableViewChatController) {
    exports.Function<&LuaTableViewChatController::Init>();
    exports.Function<&LuaTableViewChatController::GetVisibleRowRangeMax>();
    exports.Function<&LuaTableViewChatController::GetIsViewEnd>();
}

}  // namespace Quillory
