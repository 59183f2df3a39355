#pragma once

#include <memory>

#include "core/collections/OrderedMap.h"

namespace Quillory {
struct Json;
}

namespace Quillory::Html2VellicRich {

class HtmlNode;
using HtmlNodePtr = std::shared_ptr<const HtmlNode>;
using HtmlNodes = std::vector<HtmlNodePtr>;
using HtmlProperties = OrderedMap<std::string>;

/// An HTML tag with its children, or a piece of text. To convert HTML to rich text:
/// `CreateHtmlRootNode(html)->ToPropNode()->ToVellicRichNode()->ToTextProRichText()`.
class HtmlNode final : public std::enable_shared_from_this<HtmlNode> {
public:
    HtmlNode(bool isTag, std::string text, int32_t depth) : mIsTag(isTag), mText(std::move(text)), mDepth(depth) {}

    /// Returns the depth in the tree; 0 for the root.
    int32_t Depth() const { return mDepth; }
    const HtmlProperties& GetProp() const { return propKV; }
    const HtmlNodes& GetChilds() const { return childs; }
    void AddChild(HtmlNodePtr child) { childs.push_back(std::move(child)); }

    /// Returns a copy of the tree in which each tag is parsed into its name and attributes. Throws `Error` for a
    /// malformed tag.
    HtmlNodePtr ToPropNode() const;
    /// Returns a copy of the tree with rich text properties instead of HTML attributes. Logs an error for unknown
    /// classes and malformed styles.
    HtmlNodePtr ToVellicRichNode() const;
    /// Returns the tree as markup for a `RichText`.
    std::string ToTextProRichText() const;
    /// Returns the tree as markup for labels that support `<a href>` links, but no alignment.
    std::string ToMerrowRichText() const;
    /// Returns the tree as JSON, for debugging.
    std::string ToString() const;

private:
    void Write(std::string& out, bool plainLabel) const;
    Json Describe() const;

    bool mIsTag;
    /// The text or, for a tag, everything from "<" to ">". `ToPropNode` reduces this to the tag's name.
    std::string mText;
    int32_t mDepth;
    HtmlProperties propKV;
    HtmlNodes childs;
};

struct Html2VellicRichMgr {
    static constexpr int32_t kMaxDepth = 200;

    /// Parses HTML into a tree. Drops the head and any text after the last tag. Throws `Error` if tags are nested too
    /// deeply.
    static HtmlNodePtr CreateHtmlRootNode(std::string_view html);
    /// Returns whether a tag has no end tag.
    static bool IsSingleTag(std::string_view name) { return name == "br"; }
    static void Html2VellicRichText(std::string_view) {}
};

}  // namespace Quillory::Html2VellicRich
