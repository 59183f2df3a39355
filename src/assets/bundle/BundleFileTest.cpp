#include "assets/bundle/BundleFile.h"

#include <fcntl.h>
#include <fstream>
#include <sys/mman.h>

#include "assets/bundle/BundleWriter.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

/// Returns a file with four entries.
std::string Written() {
    BundleWriter writer;
    writer.Add("b", "text", "second");
    writer.Add("a", "text", "first");
    writer.Add("b", "sprite", "third");
    writer.Add("empty", "text", "");
    return writer.Write();
}

}  // namespace

class BundleFileTest : public GameTest {
protected:
    std::string Put(const std::string& bytes) {
        const std::string path = Folders::PersistentData() + "/test.bundle";
        Files::Write(path, bytes);
        return path;
    }
};

TEST_F(BundleFileTest, FindsEntriesByName) {
    const std::string bytes = Written();
    const auto file = BundleFile::Open(Put(bytes), BundleFile::Checksum(bytes));
    // `Written` adds two entries with this name: a text and a sprite.
    const size_t first = file->Find("b");
    EXPECT_EQ(file->At(first).bytes, "second");
    EXPECT_EQ(file->At(first + 1).kind, "sprite");
    EXPECT_EQ(file->At(file->Find("empty")).bytes, "");
    EXPECT_EQ(file->Find("c"), file->Count());
    EXPECT_EQ(Written(), bytes);
}

TEST_F(BundleFileTest, RejectsFileWithWrongChecksum) {
    const std::string bytes = Written();
    EXPECT_THROW(BundleFile::Open(Put(bytes), BundleFile::Checksum(bytes) + 1), Error);
    EXPECT_THROW(BundleFile::Open(Put("")), Error);
    EXPECT_THROW(BundleFile::Open(Folders::PersistentData() + "/missing"), Error);
}

TEST_F(BundleFileTest, SurvivesFileOverwrittenWhileOpen) {
    for (const size_t size : {1000, 5'000'000}) {
        BundleWriter writer;
        writer.Add("a", "text", std::string(size, 'a'));
        const std::string path = Put(writer.Write());
        const auto file = BundleFile::Open(path);
        // Overwrite the file in place, as a plain copy does.
        std::ofstream(path) << std::string(100, '\xff');
        const BundleFile::Entry entry = file->At(file->Find("a"));
        EXPECT_EQ(entry.bytes.size(), size);
        // The truncated part reads as zeros, both in the last remaining page and in pages that no longer exist.
        EXPECT_EQ(entry.bytes.back(), '\0');
        EXPECT_FALSE(file->Intact());
    }
}

TEST_F(BundleFileTest, LeavesMissingPagesOfOtherMappingsAlone) {
    // If a page of an open `BundleFile` is missing, it reads as zeros. Other mappings must still crash.
    const std::string path = Put(Written());
    const auto file = BundleFile::Open(path);
    const int other = ::open(path.c_str(), O_RDONLY);
    constexpr size_t kLength = 1 << 20;
    void* pages = ::mmap(nullptr, kLength, PROT_READ, MAP_PRIVATE, other, 0);
    EXPECT_DEATH(std::putchar(static_cast<volatile char*>(pages)[kLength - 1]), "");
    ::munmap(pages, kLength);
    ::close(other);
}

/// Inverts each byte in turn, and truncates the file at every length. If the file can still be opened, reading its
/// entries must not crash.
TEST_F(BundleFileTest, NeverReadsOutsideMalformedFile) {
    const std::string bytes = Written();
    const auto readAll = [](const std::string& broken) {
        try {
            const auto file = BundleFile::FromBytes(broken);
            size_t sum = 0;
            for (size_t i = 0; i < file->Count(); ++i) {
                for (const auto part : {file->At(i).name, file->At(i).kind, file->At(i).bytes}) {
                    for (const char c : part) sum += static_cast<unsigned char>(c);
                }
            }
            file->Find("b");
            return sum > 0;
        } catch (const Error&) {
            return false;
        }
    };
    EXPECT_TRUE(readAll(bytes));
    for (size_t i = 0; i < bytes.size(); ++i) {
        std::string broken = bytes;
        broken[i] = static_cast<char>(~broken[i]);
        readAll(broken);
        EXPECT_FALSE(readAll(bytes.substr(0, i))) << i;
    }
}

}  // namespace Quillory
