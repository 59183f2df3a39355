#include "platform/notice/HtmlNode.h"

#include <ctime>

#include "engine/base/Error.h"
#include "engine/testing/GameTest.h"

namespace Quillory::Html2VellicRich {

class HtmlNodeTest : public GameTest {
protected:
    static HtmlNodePtr Rich(const std::string& html) {
        return Html2VellicRichMgr::CreateHtmlRootNode(html)->ToPropNode()->ToVellicRichNode();
    }
    /// Repeats the pattern, and replaces each `{0}` in it by the number of the repetition.
    static std::string Repeated(const std::string& pattern, int count) {
        std::string text;
        for (int i = 0; i < count; ++i) text += Format(pattern, i);
        return text;
    }
};

TEST_F(HtmlNodeTest, WritesRichText) {
    const std::pair<std::string, std::string> cases[] = {
        // A paragraph starts with two line breaks.
        {R"(<p class="ql-align-center"><strong>Hi</strong></p>)", "<align=center>\n\n<b>Hi</b></align>"},
        {R"-(<span style="color: rgb(230, 0, 0);">x</span>)-", "<color=#E60000>x</color>"},
        {R"(<h1 class="ql-align-left;ql-size-small">x</h1>)", "<align=left><size=16>x</size></align>"},
        // A colour attribute has priority over the style. Tags other than `a` can be links, too.
        {R"(<b color="red" href="h" style="color:1,2,3">x</b>)",
         "<color=blue><u><link=h><color=red>x</color></link></u></color>"}};
    for (const auto& [html, rich] : cases) EXPECT_EQ(Rich(html)->ToTextProRichText(), rich);
}

TEST_F(HtmlNodeTest, AcceptsMalformedHtmlAsFarAsPossible) {
    const std::pair<std::string, std::string> cases[] = {
        // Attributes without a value or a space between them, and a value that contains ">".
        {R"(<a hidden href="a/b>"glued>t</a>)", "<color=blue><u><link=a/b>>t</link></u></color>"},
        // The head isn't shown. Closing tags that don't match are ignored, and so is text outside all tags.
        {"<head>\n<b>x</b></head></i><p><br></p><em>&nbsp;<br/></p>lost", "\n\n\n<i>&nbsp;\n</i>"},
        {"no tag", ""}};
    for (const auto& [html, rich] : cases) EXPECT_EQ(Rich(html)->ToTextProRichText(), rich);
}

TEST_F(HtmlNodeTest, IgnoresInvalidStylesAndClasses) {
    const std::pair<std::string, std::string> cases[] = {
        {R"(style="color:#ff0000")", "Color format error [#ff0000]"},
        {R"(style="color:1,2,99999999999")", "Color format error [1,2,99999999999]"},
        {R"(style="a:b:c")", "Style format error [a:b:c]"},
        {R"(class="ql-size-huge ql-align-left")", "Not support class name [ql-size-huge ql-align-left]"}};
    for (const auto& [attribute, error] : cases) {
        EXPECT_EQ(Rich("<b " + attribute + ">x</b>")->ToTextProRichText(), "x");
        EXPECT_EQ(TakeErrors().at(0), error);
    }
}

TEST_F(HtmlNodeTest, WritesOtherFormats) {
    const HtmlNodePtr link = Rich(R"(<p class="ql-align-right"><a href="V">t</a></p>)");
    EXPECT_EQ(link->ToMerrowRichText(), "\n<a href=\"V\"><color=blue>t</color></a>");
    EXPECT_THAT(link->ToString(), ::testing::HasSubstr("\n    \"childs\": ["));
}

TEST_F(HtmlNodeTest, RejectsMalformedAndDeeplyNestedTags) {
    for (const std::string& html :
         {std::string("<img width=5>"), std::string(R"(<a x="1" x>)"), Repeated("<b>", 201)}) {
        EXPECT_THROW(Rich(html), Error) << html;
    }
    EXPECT_EQ(Rich(Repeated("<b>", 200) + "x</b>")->ToTextProRichText(), "x");
}

TEST_F(HtmlNodeTest, ConvertsInLinearTime) {
    // CPU time limit. A linear-time algorithm stays below it even on a busy machine; a quadratic one exceeds it even on
    // an idle machine.
    constexpr std::clock_t kLimit = 20 * CLOCKS_PER_SEC;
    // Many attributes, many tags with a text, and many heads. `Repeated` replaces {0} by a different number each time.
    for (const auto& [pattern, count] :
         {std::pair{"a{0} ", 200'000}, {"><em>{0}</em><br", 25'000}, {"><head></head>{0}", 500'000}}) {
        const std::string html = "<a " + Repeated(pattern, count) + ">";
        const std::clock_t start = std::clock();
        Rich(html)->ToTextProRichText();
        EXPECT_LT(std::clock() - start, kLimit) << pattern;
    }
}

}  // namespace Quillory::Html2VellicRich
