#pragma once

#include <string>
#include <vector>

#include "engine/content/FieldList.h"

namespace Quillory {

/// Adds the assets that the config tables name, and gives a line for each cell that names a row or an action which does
/// not exist. The bundles have to be there.
std::vector<std::string> CheckTables(std::vector<AssetUse>& uses);

}  // namespace Quillory
