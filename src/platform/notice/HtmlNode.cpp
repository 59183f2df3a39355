#include "platform/notice/HtmlNode.h"

#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "engine/content/JsonText.h"

namespace Quillory::Html2VellicRich {

namespace {

struct RichTextEquivalent {
    std::string_view html;
    const char* key;
    const char* value;
};

constexpr RichTextEquivalent kTagEquivalents[] = {
    {"em", "i", ""},      {"strong", "b", ""},  {"br", "br", "\n"},   {"p", "p", "\n\n"},   {"h1", "size", "26"},
    {"h2", "size", "24"}, {"h3", "size", "22"}, {"h4", "size", "20"}, {"h5", "size", "18"}, {"h6", "size", "16"}};
constexpr RichTextEquivalent kClassEquivalents[] = {{"ql-size-small", "size", "16"},
                                                    {"ql-size-large", "size", "20"},
                                                    {"ql-size-huge", "size", "22"},
                                                    {"ql-align-left", "ql-align-left", ""},
                                                    {"ql-align-center", "ql-align-center", ""},
                                                    {"ql-align-right", "ql-align-right", ""}};
constexpr std::string_view kAlignPrefix = "ql-align-";

bool AddEquivalent(std::span<const RichTextEquivalent> meanings, std::string_view html, HtmlProperties& rich) {
    const auto found = std::ranges::find(meanings, html, &RichTextEquivalent::html);
    if (found != meanings.end()) rich[found->key] = found->value;
    return found != meanings.end();
}

/// Converts a colour such as "rgb(230, 0, 0)" to "#E60000". Nullopt unless the value contains exactly three numbers.
std::optional<std::string> HexColor(std::string_view value) {
    constexpr std::string_view kDigits = "0123456789";
    std::string color = "#";
    int numbers = 0;
    size_t start = value.find_first_of(kDigits);
    while (start != value.npos) {
        const size_t end = value.find_first_not_of(kDigits, start);
        const auto number = ParseInteger<uint32_t>(value.substr(start, end - start));
        if (!number) return std::nullopt;
        color += Format("{0:X2}", *number);
        ++numbers;
        start = value.find_first_of(kDigits, end);
    }
    return numbers == 3 ? std::optional(color) : std::nullopt;
}

/// Adds the colour from a "style" attribute. Ignores other valid declarations.
void AddStyle(const std::string& style, HtmlProperties& rich) {
    for (const std::string& declaration : SplitText(ReplaceAll(style, " ", ""), ";")) {
        const std::vector<std::string_view> pair = SplitFields(declaration, ':');
        if (pair.size() != 2) {
            Debug::LogError("Style format error [{0}]", declaration);
        } else if (pair[0] == "color") {
            const auto color = HexColor(pair[1]);
            if (color) rich["color"] = *color;
            if (!color) Debug::LogError("Color format error [{0}]", pair[1]);
        }
    }
}

/// Translates an HTML tag and its attributes into properties of rich text, such as "b", "size" or "color".
HtmlProperties RichProperties(const std::string& tagName, const HtmlProperties& attributes) {
    HtmlProperties rich;
    // For example, "em" becomes "i", and "h1" becomes a font size.
    AddEquivalent(kTagEquivalents, tagName, rich);
    if (const std::string* classes = attributes.Find("class")) {
        // Unlike in standard HTML, class names are separated by semicolons.
        for (const std::string& name : SplitText(*classes, ";")) {
            if (!AddEquivalent(kClassEquivalents, name, rich)) Debug::LogError("Not support class name [{0}]", name);
        }
    }
    if (const std::string* style = attributes.Find("style")) AddStyle(*style, rich);
    for (const char* key : {"href", "color"}) {
        if (const std::string* value = attributes.Find(key)) rich[key] = *value;
    }
    return rich;
}

struct TagPair {
    std::string before, after;
};

/// Returns the markup for one property of an HTML tag. There are two output formats: "vellic" and, if `plainLabel` is
/// true, "merrow", which has no alignment.
TagPair TagPairOf(const std::string& key, const std::string& value, int32_t depth, bool plainLabel) {
    if (key == "size" || key == "color") return {"<" + key + "=" + value + ">", "</" + key + ">"};
    if (key == "b" || key == "i") return {"<" + key + ">", "</" + key + ">"};
    // The values of "p" and "br" are the line feeds to insert. In plain labels, there is only one before a paragraph
    // that isn't inside another tag.
    if (key == "p" && plainLabel && depth == 1) return {"\n"};
    if (key == "p" || key == "br") return {value};
    if (key == "href" && plainLabel) return {"<a href=\"" + value + "\"><color=blue>", "</color></a>"};
    if (key == "href") return {"<color=blue><u><link=" + value + ">", "</link></u></color>"};
    if (key == "ql-align-left" || key == "ql-align-center" || key == "ql-align-right") {
        return plainLabel ? TagPair() : TagPair{"<align=" + key.substr(kAlignPrefix.size()) + ">", "</align>"};
    }
    Debug::LogError("Not support {0} tag name [{1}]", plainLabel ? "merrow" : "vellic", key);
    return {};
}

}  // namespace

HtmlNodePtr HtmlNode::ToVellicRichNode() const {
    if (!mIsTag) return shared_from_this();
    const auto node = std::make_shared<HtmlNode>(true, mText, mDepth);
    node->propKV = RichProperties(mText, propKV);
    for (const HtmlNodePtr& child : childs) node->AddChild(child->ToVellicRichNode());
    return node;
}

void HtmlNode::Write(std::string& out, bool plainLabel) const {
    if (!mIsTag) out += mText;
    // The first property becomes the innermost markup, so the opening tags are written in reverse order.
    std::vector<TagPair> wrappings;
    for (const auto& [key, value] : propKV) wrappings.push_back(TagPairOf(key, value, mDepth, plainLabel));
    for (auto outer = wrappings.rbegin(); outer != wrappings.rend(); ++outer) out += outer->before;
    for (const HtmlNodePtr& child : childs) child->Write(out, plainLabel);
    for (const TagPair& inner : wrappings) out += inner.after;
}

std::string HtmlNode::ToTextProRichText() const {
    std::string text;
    Write(text, /*plainLabel=*/false);
    return text;
}

std::string HtmlNode::ToMerrowRichText() const {
    std::string text;
    Write(text, /*plainLabel=*/true);
    return text;
}

Json HtmlNode::Describe() const {
    if (!mIsTag) return Json::Members{{"text", mText}, {"depth", int64_t{mDepth}}};
    Json::List children;
    for (const HtmlNodePtr& child : childs) children.push_back(child->Describe());
    Json::Members tag{{"tagStartName", mText},
                      {"tagEndName", mText},
                      {"depth", int64_t{mDepth}},
                      {"propKV", Json::Members(propKV.begin(), propKV.end())}};
    tag.emplace_back("childs", std::move(children));
    return tag;
}

std::string HtmlNode::ToString() const {
    return PrintIndented(Describe(), 4);
}

}  // namespace Quillory::Html2VellicRich
