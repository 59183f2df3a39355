#include "core/strings/Coder.h"

#include "core/Settings.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Error.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class CoderTest : public GameTest {
protected:
    /// Sets the key and the start vector of a published DES example.
    static void SetKey() {
        Settings::Set("cipher-key", "0123456789abcdef");
        Settings::Set("cipher-vector", "1234567890abcdef");
    }
};

TEST_F(CoderTest, NeedsKey) {
    EXPECT_THROW(Coder::Encrypt("a"), Error);
}

TEST_F(CoderTest, EncryptsPublishedExample) {
    SetKey();
    // The example consists of the first three blocks.
    const std::string cipher = Coder::Encrypt("Now is the time for all ");
    EXPECT_EQ(StringUtility::ByteArrayToHexString(cipher, 24), "E5C7CDDE872BF27C43E934008C389C0F683788499A7C05F6");
}

TEST_F(CoderTest, DecryptsWhatItEncrypted) {
    SetKey();
    for (size_t size = 1; size <= 64; ++size) {
        const std::string text(size, static_cast<char>(size));
        const std::string hidden = Coder::Encrypt(text);
        EXPECT_EQ(hidden.size(), (size / 8 + 1) * 8);
        EXPECT_EQ(Coder::Decrypt(hidden), text);
    }
    EXPECT_EQ(Coder::Encrypt(""), "");
}

TEST_F(CoderTest, RejectsIncompleteAndInvalidBlocks) {
    SetKey();
    EXPECT_THROW(Coder::Decrypt("1234567"), Error);
    EXPECT_THROW(Coder::Decrypt("12345678"), Error);
}

}  // namespace Quillory
