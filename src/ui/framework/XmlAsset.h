#pragma once

#include <string>

namespace pugi {
class xml_document;
}

namespace Quillory {

/// The document in a text asset. Throws `Error` when it is missing or broken.
pugi::xml_document ReadXmlAsset(const std::string& path);

}  // namespace Quillory
