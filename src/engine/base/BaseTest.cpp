#include <gmock/gmock.h>

#include "engine/base/Console.h"
#include "engine/base/Delegate.h"
#include "engine/base/Format.h"
#include "engine/base/Ref.h"
#include "engine/base/StableList.h"

namespace Quillory {

using ::testing::ElementsAre;

TEST(Format, FillsPlaceholders) {
    EXPECT_EQ(Format("{1}:{0:D2}", 7, "a"), "a:07");
    EXPECT_EQ(Format("{0:D2} {1:F2} {2:X2} {3}", -7, 1.005f, 10, 0.5), "-07 1.00 0A 0.5");
    EXPECT_EQ(Format("{{0}} {0}", true), "{0} True");
    EXPECT_EQ(Format("no arguments {0}"), "no arguments {0}");
    EXPECT_EQ(Format("{0}", UINT64_MAX), "18446744073709551615");
}

TEST(Format, SupportsAlignmentAndNumberFormats) {
    // clang-format off
    const std::tuple<const char*, FormatArgument, const char*> cases[] = {
        {"{0,4}|", 7, "   7|"},        {"{0, -4}|", "é", "é   |"},          {"{0,6:F1}", -2.25f, "  -2.2"},
        {"{0:00}:{0:0}", 5, "05:5"},   {"{0:00:00}", 12345, "123:45"},      {"{0:#,##0.##}", 1234567.5, "1,234,567.5"},
        {"{0:0.0}", -0.04, "0.0"},     {"{0:N0} {0:N1}", 1234, "1,234 1,234.0"}, {"{0:0%} {0:P1}", 0.256, "26% 25.6%"},
        {"{0:F0}", 2.6, "3"},          {"{0:#}", 0, ""},                    {"{0:00}", "text", "text"},
        {"{0:D3}", INT64_MIN, "-9223372036854775808"}};
    // clang-format on
    for (const auto& [text, value, shown] : cases) EXPECT_EQ(Format(text, value), shown) << text;
}

TEST(Format, ReturnsMalformedTextUnchanged) {
    for (const char* text :
         {"{1}", "{", "}", "{0", "{a}", "{0:", "{0:Q}", "{0:D9999999999}", "{99999999999}", "{-1}"}) {
        EXPECT_EQ(Format(text, 1), text);
    }
}

TEST(StableList, VisitsPresentEntriesOnce) {
    StableList<int> list;
    for (int i = 0; i < 5; ++i) list.Add(i);
    std::vector<int> seen;
    const auto visit = [&](int value) {
        seen.push_back(value);
        // Change the list during the iteration: remove this entry and the next one, and add another.
        if (value == 1) {
            list.Remove(1);
            list.Remove(2);
            list.Add(9);
        }
    };
    list.ForEach(visit);
    EXPECT_THAT(seen, ElementsAre(0, 1, 3, 4)) << "should visit neither the removed nor the new entry";
    EXPECT_EQ(list.Count(), 4u);

    // The list now contains 0, 3, 4, 9 and 1. Visiting the 1 adds another 9, which this function also visits.
    seen.clear();
    list.Add(1);
    list.ForEachIncludingNew(visit);
    EXPECT_THAT(seen, ElementsAre(0, 3, 4, 9, 1, 9));
}

namespace {

struct Target : Tracked {
    int Twice(int value) { return 2 * value; }
    int Thrice(int value) { return 3 * value; }
};

}  // namespace

TEST(Delegate, IsEqualIfTargetAndMethodAreEqual) {
    using Call = Delegate<int(int)>;
    Target target, other;
    const Call twice = Call::Bind<&Target::Twice>(&target);
    EXPECT_EQ(twice, (Bind<int(int), &Target::Twice>(&target)));
    EXPECT_NE(twice, Call::Bind<&Target::Thrice>(&target));
    EXPECT_NE(twice, Call::Bind<&Target::Twice>(&other));
    EXPECT_EQ(twice.CallOr(0, 4), 8);

    const Call lambda = [](int value) { return value + 1; };
    EXPECT_EQ(lambda, Call(lambda));
    EXPECT_EQ(lambda.CallOr(0, 1), 2);
}

TEST(Delegate, DetectsDestroyedTarget) {
    auto target = std::make_unique<Target>();
    const auto call = Delegate<int(int)>::Bind<&Target::Twice>(target.get());
    const Ref<Target> reference = target.get();
    target.reset();
    EXPECT_FALSE(call.Alive());
    EXPECT_FALSE(reference);
    const Target reused;
    EXPECT_FALSE(reference) << "must stay false when a new object reuses the slot";
}

TEST(Delegate, CallsOnlyLivingTargetsAndMayBeReplacedDuringCall) {
    // A callback may replace itself. What it has captured must live until it returns. The text is long, because a short
    // one wouldn't need memory of its own.
    std::string seen;
    Delegate<void()> callback;
    callback = [&, kept = std::string("longer than what a short text holds")] {
        callback = nullptr;
        seen = kept;
    };
    callback();
    EXPECT_EQ(seen, "longer than what a short text holds");
    callback();  // Does nothing, because it is empty now.

    // The same with a target. `CallOr` returns its first argument if there is nobody to call.
    Delegate<std::string(int)> answer;
    EXPECT_EQ(answer.CallOr("nobody", 1), "nobody");
    auto target = std::make_unique<Target>();
    answer = {target.get(), [&, kept = std::string("an answer as long as that text")](int) {
                  answer = nullptr;
                  return kept;
              }};
    const auto same = answer;
    EXPECT_EQ(answer.CallOr({}, 1), "an answer as long as that text");
    target.reset();
    EXPECT_EQ(same.CallOr("gone", 1), "gone");
}

TEST(Console, RendersOrRemovesColourTags) {
    const struct {
        const char *text, *plain, *coloured;
    } cases[] = {
        {"0.5<color=gray><Lua></color>OnEnter", "0.5<Lua>OnEnter", "0.5\x1b[90m<Lua>\x1b[39mOnEnter"},
        // After the inner colour, the outer one applies again. An open tag ends with the text.
        {"<color=red>x<color=#00FF80>y</color>z", "xyz", "\x1b[31mx\x1b[38;2;0;255;128my\x1b[31mz\x1b[39m"},
        // Without an open tag, "</color>" is ordinary text, and so is an incomplete tag.
        {"</color> <color=", "</color> <color=", "</color> <color="},
        // Control characters in the text are escaped, except for tabs and line feeds.
        {"a\x1b[2J\rb\t\n\x7f", "a\\x1b[2J\\x0db\t\n\\x7f", "a\\x1b[2J\\x0db\t\n\\x7f"},
        // U+009B is a control character of two bytes. Other characters may contain the byte 9B, too.
        {"\xC2\x9B\x32J \xC2\xA9\xE7\x9B\x9B", "\\x9b2J \xC2\xA9\xE7\x9B\x9B", "\\x9b2J \xC2\xA9\xE7\x9B\x9B"},
    };
    for (const auto& [text, plain, coloured] : cases) {
        EXPECT_EQ(Console::Render(text, /*colours=*/false), plain);
        EXPECT_EQ(Console::Render(text, /*colours=*/true), coloured);
    }
}

}  // namespace Quillory
