#include "ui/framework/XmlAsset.h"

#include <pugixml.hpp>

#include "core/util/FileFunctions.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

pugi::xml_document ReadXmlAsset(const std::string& path) {
    const std::string text = ProfileLoadBytes(path);
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    if (!result) throw Error(Format("{0} isn't valid XML (byte {1}): {2}", path, result.offset, result.description()));
    return document;
}

}  // namespace Quillory
