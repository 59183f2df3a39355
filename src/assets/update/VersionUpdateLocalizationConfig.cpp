/*
 * Loads the XML files of one language into a map from file name to keys and texts, and looks texts
 * up there. `Init` must run before `SetLanguage`, which otherwise has no files to load and still
 * returns true. Each `SetLanguage` replaces the texts of the previous language.
 */
#include "assets/update/VersionUpdateLocalizationConfig.h"

#include <pugixml.hpp>
#include <sstream>

#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/content/Resources.h"

namespace Quillory {

namespace {

/// Returns whether a node is whitespace at the start or end of its parent, such as the line break in "<a>\n<b/></a>".
bool IsOuterWhitespace(const pugi::xml_node& node) {
    // Whitespace between two siblings doesn't count: in "<b>a</b> <b>c</b>" it separates words.
    const bool isOuter = !node.previous_sibling() || !node.next_sibling();
    return isOuter && node.type() == pugi::node_pcdata &&
           std::string_view(node.value()).find_first_not_of(" \t\r\n") == std::string_view::npos;
}

/// Returns the text and tags inside an element, without line breaks and tabs.
std::string InnerText(const pugi::xml_node& node) {
    std::ostringstream inner;
    for (const pugi::xml_node child : node.children()) {
        // Raw output adds no indentation, and without escapes a character such as "&" isn't turned
        // into an entity again.
        if (child.type() == pugi::node_element) child.print(inner, "", pugi::format_raw | pugi::format_no_escapes);
        else if (!IsOuterWhitespace(child)) inner << child.value();
    }
    // A direct CDATA child was added by its value, without markers. Those nested in a child
    // element were printed with them, so they are removed here.
    std::string text = ReplaceAll(ReplaceAll(inner.str(), "<![CDATA[", ""), "]]>", "");
    std::erase_if(text, [](char c) { return c == '\n' || c == '\r' || c == '\t'; });
    return text;
}

}  // namespace

void VersionUpdateLocalizationConfig::Init() {
    lstFiles.push_back("VersionUpdate");
}

bool VersionUpdateLocalizationConfig::SetLanguage(const std::string& language) {
    dicContent.clear();
    for (const std::string& file : lstFiles) {
        const std::string path = "Language/" + language + "/" + file;
        const std::optional<std::string> text = Resources::Text(path);
        if (!text) return false;

        pugi::xml_document document;
        // By default, pugixml drops text that is only whitespace, which would join the words of
        // neighbouring tags.
        constexpr unsigned kKeepWhitespace = pugi::parse_default | pugi::parse_ws_pcdata;
        const auto result = document.load_buffer(text->data(), text->size(), kKeepWhitespace);
        if (!result) {
            Debug::LogError("{0}: {1}", path, result.description());
            return false;
        }

        Texts& texts = dicContent[file];
        for (const pugi::xml_node entry : document.document_element().children()) {
            // Because whitespace is kept, the line breaks between the entries are nodes too.
            if (entry.type() != pugi::node_element) continue;
            // The text is in the attribute "value" or, without it, inside the element.
            const pugi::xml_attribute value = entry.attribute("value");
            // If a key occurs twice, the first text stays. An attribute that exists but is empty
            // counts as an empty text.
            texts.try_emplace(entry.attribute("key").value(), value ? value.value() : InnerText(entry));
        }
    }
    return true;
}

std::string VersionUpdateLocalizationConfig::GetValue(const std::string& key, const std::string& file) const {
    const auto texts = dicContent.find(file);
    if (texts == dicContent.end()) return key;
    const auto text = texts->second.find(key);
    return text == texts->second.end() ? key : text->second;
}

// The file names stay, so `SetLanguage` can load texts again without another `Init`.
void VersionUpdateLocalizationConfig::Release() {
    dicContent.clear();
}

}  // namespace Quillory
