#include "engine/text/Markup.h"

#include <gtest/gtest.h>

#include "engine/base/Utf8.h"

namespace Quillory {

namespace {

std::string Shown(std::string_view text, TagSet tags) {
    Markup markup;
    markup.Parse(text, tags);
    std::string shown;
    for (const MarkedCharacter& c : markup.characters) AppendCharacter(shown, c.sprite < 0 ? c.character : U'@');
    return shown;
}

}  // namespace

TEST(MarkupTest, RemovesOnlyTagsOfGivenSet) {
    const std::string text = "<B>a</b><u>b</u><sprite name=\"x y\" color=#FFFFFF80>";
    EXPECT_EQ(Shown(text, TagSet::None), text);
    EXPECT_EQ(Shown(text, TagSet::Basic), text.substr(3, 1) + text.substr(8));
    EXPECT_EQ(Shown(text, TagSet::Rich), "ab@");
    EXPECT_EQ(Shown(text, TagSet::OnlySprites), "<B>a</b><u>b</u>@");
    EXPECT_EQ(Shown("<color=gray><Lua></color> 1 < 2 <<b>3", TagSet::Rich), "<Lua> 1 < 2 <3");
}

TEST(MarkupTest, ShowsMalformedTagsAsText) {
    for (const char* text : {"<",
                             "<>",
                             "</>",
                             "</b>",
                             "<b",
                             "<b=1>",
                             "<b\n>",
                             "<size>",
                             "<size=>",
                             "<size=nan>",
                             "<size=inf>",
                             "<size=1e9>",
                             "<size=--1>",
                             "<size=3em>",
                             "<color=#12345>",
                             "<color=#GG0000>",
                             "<color=#-12>",
                             "<color=\">",
                             "<align=up>",
                             "<sprite>",
                             "<sprite name=\"x>",
                             "<spritename=x>",
                             "<sprite name=x color=no>",
                             "<sprite name=x size=1>"}) {
        EXPECT_EQ(Shown(text, TagSet::Rich), text);
    }
}

TEST(MarkupTest, ClosesInnermostTagOfSameKind) {
    Markup markup;
    markup.Parse("<color=red><size=200%>a<color=#0f08><b>b</color>c</size></color>d</b><size=+6>e<size=99999>f",
                 TagSet::Basic);
    const Color red{1, 0, 0, 1}, green{0, 1, 0, 0x88 / 255.0f};
    // The tag of the last letter asks for more than the maximum size.
    constexpr float kLabelSize = 10, kMaxSize = 500;
    const struct {
        char32_t letter;
        std::optional<Color> color;
        float size;
        bool isBold;
    } expected[] = {{U'a', red, 2 * kLabelSize, false}, {U'b', green, 2 * kLabelSize, true},
                    {U'c', red, 2 * kLabelSize, true},  {U'd', {}, kLabelSize, true},
                    {U'e', {}, kLabelSize + 6, false},  {U'f', {}, kMaxSize, false}};
    ASSERT_EQ(markup.characters.size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i) {
        const auto& [letter, color, size, isBold] = expected[i];
        const MarkupStyle& style = markup.styles[markup.characters[i].style];
        EXPECT_EQ(markup.characters[i].character, letter);
        EXPECT_TRUE(style.color == color) << i;
        EXPECT_EQ(style.SizeAt(kLabelSize), size) << i;
        EXPECT_EQ(style.bold, isBold) << i;
    }
}

TEST(MarkupTest, LimitsNestingAndLength) {
    std::string deep;
    for (size_t i = 0; i <= Markup::kMaxDepth; ++i) deep += "<i>";
    EXPECT_EQ(Shown(deep, TagSet::Basic), "<i>");
    EXPECT_EQ(Shown(std::string(1'000'000, '<'), TagSet::Rich).size(), Markup::kMaxLength);
}

}  // namespace Quillory
