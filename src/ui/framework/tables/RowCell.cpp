#include "ui/framework/tables/RowCell.h"

#include "engine/content/ObjectTemplate.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

RowCell RowCell::GetOrCreate(TableView& table, TableViewCell& source, Transform& parent) {
    if (TableViewCell* reusable = table.GetReusableCell(source.ReuseIdentifier())) return {reusable, false};
    // Return borrowed labels first; otherwise, they would be copied, too.
    TMPTextProxy::ReturnTextToPool(&source.Object());
    SceneObject& copy = Instantiate(source.Object(), &parent);
    copy.SetActive(true);
    TMPTextProxy::CreateTextFromPool(&copy);
    return {copy.GetComponent<TableViewCell>(), true};
}

}  // namespace Quillory
