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

/// A tag with what it encloses, or a piece of text. From HTML to rich text:
/// `CreateHtmlRootNode(html)->ToPropNode()->ToVellicRichNode()->ToTextProRichText()`.
class HtmlNode final : public std::enable_shared_from_this<HtmlNode> {
public:
    HtmlNode(bool isTag, std::string text, int32_t depth) : mIsTag(isTag), mText(std::move(text)), mDepth(depth) {}

    /// How deep the node lies in its tree; the root has 0.
    int32_t Depth() const { return mDepth; }
    const HtmlProperties& GetProp() const { return propKV; }
    const HtmlNodes& GetChilds() const { return childs; }
    void AddChild(HtmlNodePtr child) { childs.push_back(std::move(child)); }

    /// The tree with each tag read into its name and attributes. Throws `Error` for a tag that cannot be read.
    HtmlNodePtr ToPropNode() const;
    /// The tree with the properties of rich text in their place. What has none is an error line.
    HtmlNodePtr ToVellicRichNode() const;
    /// The rich text for a `RichText`; `ToMerrowRichText` gives that for the plain label.
    std::string ToTextProRichText() const;
    std::string ToMerrowRichText() const;
    /// The tree as JSON, to look at.
    std::string ToString() const;

private:
    void Write(std::string& out, bool plainLabel) const;
    Json Describe() const;

    bool mIsTag;
    /// The text. That of a tag is all of it from "<" to ">", and its name once it has been read.
    std::string mText;
    int32_t mDepth;
    HtmlProperties propKV;
    HtmlNodes childs;
};

struct Html2VellicRichMgr {
    static constexpr int32_t kDeepest = 200;

    /// The tree of a text, without the head and what follows the last tag. Throws `Error` for tags nested too deep.
    static HtmlNodePtr CreateHtmlRootNode(std::string_view html);
    /// Whether a tag stands without an end tag.
    static bool IsSingleTag(std::string_view name) { return name == "br"; }
    static void Html2VellicRichText(std::string_view) {}
};

}  // namespace Quillory::Html2VellicRich
