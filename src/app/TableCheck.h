#pragma once

#include <string>
#include <vector>

#include "engine/content/FieldList.h"

namespace Quillory {

/// Checks the config tables and returns one line for each fault, such as a reference to a missing table row. Adds all
/// referenced assets to `uses`. Call `Bundles::Init` first.
std::vector<std::string> CheckTables(std::vector<AssetUse>& uses);

}  // namespace Quillory
