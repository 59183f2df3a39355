#pragma once

#include <string>

namespace pugi {
class xml_document;
}

namespace Quillory {

/// Loads and parses an XML text asset. Throws `Error` if it is missing or malformed.
pugi::xml_document ReadXmlAsset(const std::string& path);

}  // namespace Quillory
