/*
 * Checks that values of many field types survive reading, saving and reading again, in both forms
 * of saving. The tests share the text `kFigures`, which is read into a `Figures` record, and
 * ExpectFigures, which reads a saved text again and compares the values. The remaining tests read
 * an empty record, malformed texts and damaged variants of `kFigures`.
 */
#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/math/Bounds.h"
#include "engine/math/MinMax.h"
#include "engine/math/Rect.h"
#include "engine/testing/GameTest.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

// `Right` has the value 1, which is what one of the tests looks for in the saved text.
enum class Side { Left, Right };
ENUM_NAMES(Side, "left", "right")

namespace {

struct Figures {
    Rect rect;
    Bounds box;
    Curve curve;
    std::vector<MinMaxCurve> numbers;
    std::vector<MinMaxGradient> colors;
    // Is called "_Aim" in the JSON: the underscore moves from the end to the front.
    Vector3 Aim_;
    Side side = Side::Left;

    FIELDS(Figures, rect, box, curve, numbers, colors, Aim_, side)
};

struct NoFields {
    FIELDS(NoFields)
};

/// Contains each form in which curves and colours can be written. Halfway, all "numbers" are 3, and all "colors" are
/// half red.
constexpr const char* kFigures = R"({"rect": [1, 2, 3, 4], "box": {"center": [1, 0, 0], "size": [2, 4, 6]},
    "curve": [[0, 0], [1, 2, 0, null], [2, 5]], "_Aim": {"x": 1, "y": 2, "z": 3}, "side": "right",
    "numbers": [3, [2, 4], {"curve": [[0, 0], [1, 2]], "multiplier": 3}, {"min": [[0, 1]], "max": [[0, 5]]}],
    "colors": [[0.5, 0, 0, 1], {"min": [0, 0, 0, 1], "max": [1, 0, 0, 1]},
               {"gradient": [[0, [0, 0, 0, 1]], [1, [1, 0, 0, 1]]]}, {"min": [[0, [0, 0, 0, 1]]], "max": []}]})";

}  // namespace

using FieldTypesTest = GameTest;

/// Checks that a saved record has the values of `kFigures`.
static void ExpectFigures(const std::string& saved) {
    const Figures read = *ReadRecord<Figures>(saved, "Saved");
    // Half the size is (1, 2, 3), so the upper corner is (2, 2, 3).
    EXPECT_EQ(read.box.Max(), (Vector3{1, 0, 0} + Vector3{2, 4, 6} / 2));
    EXPECT_EQ(read.Aim_.y, 2);
    EXPECT_EQ(read.side, Side::Right);
    EXPECT_EQ(read.curve.Evaluate(1.9f), 2) << "must stay at 2 until the step at the time 2";
    // The loops below would pass without checking anything if the lists came back empty.
    ASSERT_EQ(read.numbers.size(), 4u);
    ASSERT_EQ(read.colors.size(), 4u);
    // Some of the numbers and colours are ranges. Take the middle between their limits.
    constexpr float kHalfTime = 0.5f, kBetweenLimits = 0.5f;
    // The second entry gives (2 + 4) / 2, the third gives 1 * 3 from its curve and multiplier, and
    // the last gives (1 + 5) / 2.
    for (const MinMaxCurve& number : read.numbers) EXPECT_FLOAT_EQ(number.Evaluate(kHalfTime, kBetweenLimits), 3);
    // In the last entry the lower limit has no red, so the empty gradient must yield a red of 1 to
    // give 0.5.
    for (const MinMaxGradient& color : read.colors) EXPECT_FLOAT_EQ(color.Evaluate(kHalfTime, kBetweenLimits).r, 0.5f);
}

// Usually, a vector is saved as a list and an enumerator by its name, such as [1, 2, 3] and "right".
TEST_F(FieldTypesTest, FiguresSurviveSaving) {
    const Figures figures = *ReadRecord<Figures>(kFigures, "Figures");
    ExpectFigures(PrintRecord(figures));
}

TEST_F(FieldTypesTest, FiguresSurviveSavingWithNamesOfMembers) {
    const Figures figures = *ReadRecord<Figures>(kFigures, "Figures");
    const std::string saved = Json(Figures::Fields().Write(&figures, {.usesMemberNames = true})).Print();
    // Reading accepts both forms, so only the text itself shows that names were used.
    EXPECT_THAT(saved, ::testing::HasSubstr(R"("z": 3)"));
    EXPECT_THAT(saved, ::testing::HasSubstr(R"("side": 1)")) << "this form saves enumerators as numbers";
    ExpectFigures(saved);
}

TEST_F(FieldTypesTest, ReadsRecordWithoutFields) {
    EXPECT_TRUE(ReadRecord<NoFields>("{}", "Empty"));
}

TEST_F(FieldTypesTest, ReportsMalformedFigures) {
    const std::pair<const char*, const char*> malformed[] = {
        {R"({"curve": [[1, 0], [0, 0]]})", "the second key is earlier than the first"},
        {R"({"rect": [1, 2, 3, 1e300]})", "the height is too large for a float"},
        {R"({"box": {"sise": [1, 1, 1]}})", "\"size\" is misspelt"},
        {R"({"numbers": [{"curve": [], "multiplyer": 2}]})", "\"multiplier\" is misspelt"},
        {R"({"colors": [{"gradient": [[0]]}]})", "the key has no colour"},
    };
    for (const auto& [text, fault] : malformed) {
        ReadRecord<Figures>(text, "Broken");
        // One fault must lead to exactly one error, even if it lies deep inside a list.
        EXPECT_EQ(TakeErrors().size(), 1u) << fault;
    }
}

TEST_F(FieldTypesTest, FiguresReadFromDamagedTextAreUsable) {
    for (const std::string& text : MutationsOf(kFigures)) {
        const auto read = ReadRecord<Figures>(text, "Hostile");
        TakeErrors();
        if (!read) continue;
        // A damaged text may still be readable. Then the numbers must be finite, and the keys of
        // the curve in order, as the readers demand.
        EXPECT_TRUE(read->box.center.Finite() && std::ranges::is_sorted(read->curve.Keys(), {}, &Keyframe::time))
            << text;
    }
}

}  // namespace Quillory
