#include "../Converter.h"
#include "assets/kinds/TextAsset.h"

namespace Quillory {

/// What the game reads itself: kept as it is.
void ConvertText(const Source& source, std::string bytes, BundleDraft& bundle) {
    bundle.Add(source, TextAsset::kAssetKind, std::move(bytes));
}

REGISTER_CONVERTER(Lua, ".lua", Home::Folder, ConvertText)
REGISTER_CONVERTER(Text, ".txt", Home::Folder, ConvertText)
REGISTER_CONVERTER(Xml, ".xml", Home::Folder, ConvertText)
REGISTER_CONVERTER(Json, ".json", Home::Folder, ConvertText)
REGISTER_CONVERTER(Bytes, ".bytes", Home::Folder, ConvertText)

}  // namespace Quillory
