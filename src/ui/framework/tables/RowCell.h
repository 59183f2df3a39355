#pragma once

#include "engine/ui/scroll/TableView.h"

namespace Quillory {

/// A table cell, and whether it is new.
struct RowCell {
    /// Returns an unused cell of the table that has the same `ReuseIdentifier` as `source`. If there is none, creates a
    /// new active copy, with labels from the pool.
    static RowCell GetOrCreate(TableView& table, TableViewCell& source, Transform& parent);

    Ref<TableViewCell> cell;
    bool isNew;
};

}  // namespace Quillory
