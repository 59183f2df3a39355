/*
 * Checks the message of a failed assertion, with and without format arguments, and that a true
 * condition throws nothing.
 */
#include "core/log/GameDebug.h"

#include <gtest/gtest.h>

namespace Quillory {

TEST(GameDebug, FailedAssertionThrowsItsMessage) {
    const auto text = [](auto... arguments) -> std::string {
        try {
            GameDebug::Assert(arguments...);
        } catch (const Error& error) {
            return error.what();
        }
        return "";
    };
    EXPECT_EQ(text(false), "GAME ASSERT FAILED");
    EXPECT_EQ(text(false, "why"), "GAME ASSERT FAILED : why");
    EXPECT_EQ(text(false, "{0} of {1}", 7, 5), "GAME ASSERT FAILED : 7 of 5");
    // The broken placeholder does no harm, because `Format` only runs when the condition is false.
    EXPECT_EQ(text(true, "{0} of {"), "");
}

}  // namespace Quillory
