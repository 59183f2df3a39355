#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "platform/notice/HtmlNode.h"

// Parses HTML into a tree of tags and text, and tags into their names and attributes.

namespace Quillory::Html2VellicRich {

namespace {

std::string WithoutHeads(std::string_view html) {
    constexpr std::string_view kStart = "<head>", kEnd = "</head>";
    std::string rest;
    for (size_t start; (start = html.find(kStart)) != html.npos;) {
        const size_t end = html.find(kEnd, start);
        if (end == html.npos) break;
        rest += html.substr(0, start);
        html.remove_prefix(end + kEnd.size());
    }
    return rest += html;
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
        if (_currentStatus == Default && c == '<') htmlTagAnalyer.AddTextNode(MergeChar());
        _characterList += c;
        _currentStatus = Next(c);
    }

    HtmlTagAnalyer htmlTagAnalyer;

private:
    enum Status { Default, StartOrEnd, StartTag, StartTagWriteValue, EndTag, SingleTag };

    Status Next(char c) {
        switch (_currentStatus) {
            case Default: return c == '<' ? StartOrEnd : Default;
            case StartOrEnd: return c == '/' ? EndTag : StartTag;
            case StartTagWriteValue: return c == '"' ? StartTag : StartTagWriteValue;
            case StartTag:
                if (c != '>') return c == '"' ? StartTagWriteValue : c == '/' ? SingleTag : StartTag;
                htmlTagAnalyer.AddTagNode(MergeChar());
                break;
            case EndTag:
                if (c != '>') return EndTag;
                _characterList.clear();
                htmlTagAnalyer.AppendEnd();
                break;
            case SingleTag:
                if (c != '>') return SingleTag;
                htmlTagAnalyer.AddSingleNode(MergeChar());
                break;
        }
        return Default;
    }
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
    enum Status { Default, Start, Space, Key, Val, ValStart, ValEnd, End };

    Status Next(std::string_view rest) {
        const char c = rest[0];
        const bool endsWord = c == ' ' || c == '/' || c == '>';
        const Status afterWord = c == ' ' ? Space : End;
        switch (_currentStatus) {
            case Default:
                if (c != ' ' && c != '<') Refuse("语法错误,TagPropDefaultStatus遇到异常字符{0}", rest);
                return c == '<' ? Start : Default;
            case Start:
                if (!endsWord) return Collect(c, Start);
                tagName = MergeChar();
                return afterWord;
            case Space: return endsWord ? afterWord : Collect(c, Key);
            case Key:
                if (!endsWord && c != '=') return Collect(c, Key);
                propKey = MergeChar();
                if (c == '=') return Val;
                SavePropKV();
                return afterWord;
            case Val:
                if (c != '"') Refuse("TagPropValStartStatus语法错误，意料之外的字符{0}", rest);
                return ValStart;
            case ValStart:
                if (c != '"') return Collect(c, ValStart);
                SavePropKV();
                return ValEnd;
            case ValEnd: return endsWord ? afterWord : ValEnd;
            case End: break;
        }
        return End;
    }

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
