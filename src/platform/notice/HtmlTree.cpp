#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "platform/notice/HtmlNode.h"

// Parses HTML into a tree of tags and text, and tags into their names and attributes.

namespace Quillory::Html2VellicRich {

namespace {

std::string WithoutHeads(std::string_view html) {
    constexpr std::string_view kStart = "<head>", kEnd = "</head>";
    std::string result;
    while (true) {
        const size_t start = html.find(kStart);
        const size_t end = start == html.npos ? html.npos : html.find(kEnd, start);
        if (end == html.npos) break;
        result += html.substr(0, start);
        html.remove_prefix(end + kEnd.size());
    }
    result += html;
    return result;
}

/// Builds the tree of HTML nodes: adds each new node to the innermost open tag.
class HtmlTagAnalyer {
public:
    void AddTextNode(std::string text) {
        if (!text.empty()) Add(false, std::move(text));
    }
    void AddSingleNode(std::string tag) { Add(true, std::move(tag)); }
    void AddTagNode(std::string tag) {
        const bool single = Html2VellicRichMgr::IsSingleTag(tag.substr(1, tag.find_first_of(" />") - 1));
        HtmlNode& node = Add(true, std::move(tag));
        if (single) return;
        if (node.Depth() > Html2VellicRichMgr::kMaxDepth) throw Error("tags are nested too deep");
        _parentHtmlNodeStack.push_back(&node);
    }
    void AppendEnd() {
        if (_parentHtmlNodeStack.size() > 1) _parentHtmlNodeStack.pop_back();
    }

    const std::shared_ptr<HtmlNode> root = std::make_shared<HtmlNode>(true, "", 0);

private:
    HtmlNode& Add(bool isTag, std::string text) {
        HtmlNode& parent = *_parentHtmlNodeStack.back();
        const auto node = std::make_shared<HtmlNode>(isTag, std::move(text), parent.Depth() + 1);
        parent.AddChild(node);
        return *node;
    }

    std::vector<HtmlNode*> _parentHtmlNodeStack{root.get()};
};

/// Splits HTML into tags and the text between them.
class HtmlMachine {
public:
    void ApendChar(char c) {
        // A tag starts, so the text before it is complete.
        if (_currentStatus == Default && c == '<') htmlTagAnalyer.AddTextNode(MergeChar());
        _characterList += c;
        _currentStatus = Next(c);
    }

    HtmlTagAnalyer htmlTagAnalyer;

private:
    /// What the next character belongs to.
    enum Status {
        /// The text between tags.
        Default,
        /// The first character after "<", which shows whether this is an end tag.
        StartOrEnd,
        /// A start tag.
        StartTag,
        /// A quoted attribute value in a start tag.
        StartTagWriteValue,
        /// An end tag, such as "</p>".
        EndTag,
        /// A start tag after an unquoted "/". It has no end tag, such as "<br/>".
        SingleTag
    };

    /// Processes the character that was just added to `_characterList`, and returns the status for the next one. At the
    /// end of a tag, `_characterList` contains exactly this tag, because `ApendChar` has removed the text before it.
    /// `MergeChar` returns the list and clears it.
    Status Next(char c) {
        switch (_currentStatus) {
            case Default: return c == '<' ? StartOrEnd : Default;
            case StartOrEnd: return c == '/' ? EndTag : StartTag;
            case StartTagWriteValue: return c == '"' ? StartTag : StartTagWriteValue;
            case StartTag:
                if (c == '"') return StartTagWriteValue;
                if (c == '/') return SingleTag;
                if (c != '>') return StartTag;
                htmlTagAnalyer.AddTagNode(MergeChar());
                return Default;
            case EndTag:
                if (c != '>') return EndTag;
                // An end tag always closes the innermost open tag, whatever its name is.
                _characterList.clear();
                htmlTagAnalyer.AppendEnd();
                return Default;
            case SingleTag:
                if (c != '>') return SingleTag;
                htmlTagAnalyer.AddSingleNode(MergeChar());
                return Default;
        }
        return Default;
    }
    /// Returns the characters that were collected so far, and starts a new list.
    std::string MergeChar() { return std::exchange(_characterList, {}); }

    Status _currentStatus = Default;
    std::string _characterList;
};

/// Parses a tag into its name and attributes.
class TagPropMachine {
public:
    explicit TagPropMachine(std::string_view tag) {
        for (; !tag.empty() && _currentStatus != End; tag.remove_prefix(1)) _currentStatus = Next(tag);
    }

    std::string tagName;
    HtmlProperties propKV;

private:
    /// What the next character belongs to.
    enum Status {
        /// Nothing yet: "<" is still to come.
        Default,
        TagName,
        /// Another space before an attribute, or the first character of its name.
        BeforeKey,
        Key,
        /// The opening quote, directly after "=".
        OpeningQuote,
        /// An attribute's value, or the closing quote.
        Value,
        /// The rest after the closing quote, which is ignored up to the next space.
        AfterValue,
        /// The end of the tag. The rest isn't parsed.
        End
    };

    /// Processes the first character of `rest`. Returns the status for the next character, or `End` if the tag is
    /// complete. Throws `Error` if the character isn't allowed here.
    Status Next(std::string_view rest) {
        const char c = rest[0];
        const bool endsWord = c == ' ' || c == '/' || c == '>';
        const Status afterWord = c == ' ' ? BeforeKey : End;
        switch (_currentStatus) {
            case Default:
                if (c != ' ' && c != '<') Refuse("语法错误,TagPropDefaultStatus遇到异常字符{0}", rest);
                return c == '<' ? TagName : Default;
            case TagName:
                if (!endsWord) return Collect(c, TagName);
                tagName = MergeChar();
                return afterWord;
            case BeforeKey: return endsWord ? afterWord : Collect(c, Key);
            case Key:
                if (!endsWord && c != '=') return Collect(c, Key);
                propKey = MergeChar();
                if (c == '=') return OpeningQuote;
                SavePropKV();  // An attribute without a value. Stores an empty text.
                return afterWord;
            case OpeningQuote:
                if (c != '"') Refuse("TagPropValStartStatus语法错误，意料之外的字符{0}", rest);
                return Value;
            case Value:
                if (c != '"') return Collect(c, Value);
                SavePropKV();
                return AfterValue;
            case AfterValue: return endsWord ? afterWord : AfterValue;
            case End: break;
        }
        return End;
    }

    /// Adds a character to the current name or value, and returns `next`.
    Status Collect(char c, Status next) {
        _characterList += c;
        return next;
    }
    std::string MergeChar() { return std::exchange(_characterList, {}); }

    void SavePropKV() {
        if (propKV.Find(propKey)) throw Error("an attribute is written twice: " + propKey);
        propKV[propKey] = MergeChar();
    }

    /// Throws `Error`. The message contains the first character of `rest`, which may be several bytes long.
    [[noreturn]] static void Refuse(const char* complaint, std::string_view rest) {
        size_t length = 1;
        while (length < rest.size() && (rest[length] & 0xC0) == 0x80) ++length;
        throw Error(Format(complaint, rest.substr(0, length)));
    }

    Status _currentStatus = Default;
    std::string _characterList;
    std::string propKey;
};

}  // namespace

HtmlNodePtr Html2VellicRichMgr::CreateHtmlRootNode(std::string_view html) {
    HtmlMachine machine;
    for (const char c : WithoutHeads(html)) machine.ApendChar(c);
    return machine.htmlTagAnalyer.root;
}

HtmlNodePtr HtmlNode::ToPropNode() const {
    if (!mIsTag) return shared_from_this();
    TagPropMachine tag(mText);
    const auto node = std::make_shared<HtmlNode>(true, std::move(tag.tagName), mDepth);
    node->propKV = std::move(tag.propKV);
    for (const HtmlNodePtr& child : childs) node->AddChild(child->ToPropNode());
    return node;
}

}  // namespace Quillory::Html2VellicRich
