#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

/// A cell for a row, and whether it has just been made.
struct RowCell {
    /// A spare cell of the table that suits the template, or else a copy of it, switched on and with its pooled texts.
    static RowCell Take(TableView& table, TableViewCell& source, Transform& parent);

    Ref<TableViewCell> cell;
    bool isNew;
};

}  // namespace Quillory
