#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Quillory {

struct BundleRecord;
class MappedFile;

/// A container of named pieces of bytes. Its table is checked when it is opened, so that no entry
/// reaches outside. `BundleWriter` writes it.
class BundleFile {
public:
    struct Entry {
        std::string_view name;
        /// The asset's own name, with its letters as they were written.
        std::string_view title;
        /// What the bytes are, such as "texture".
        std::string_view kind;
        std::string_view bytes;
    };

    /// Opens a bundle file. Throws `Error` with the reason. A check value of 0 checks nothing.
    static std::shared_ptr<const BundleFile> Open(const std::string& path, uint32_t check = 0);
    /// Makes a bundle in memory from a copy of the bytes.
    static std::shared_ptr<const BundleFile> FromBytes(std::string_view bytes);

    /// The CRC-32 that `Open` compares.
    static uint32_t CheckValue(std::string_view bytes);

    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    size_t Count() const { return mCount; }
    Entry At(size_t index) const;
    /// The first entry of that name, or `Count()`. Others of the same name follow it.
    size_t Find(std::string_view name) const;

    /// Whether the file is still whole: not once somebody has cut it short.
    bool Intact() const;
    /// Lets the system fetch an entry's pages ahead of their use.
    void Prefetch(size_t index) const;

private:
    BundleFile() = default;

    const char* Copy(std::string_view bytes);
    void CheckTable();
    std::string_view Text(uint32_t start, uint32_t size) const { return {mTexts + start, size}; }
    std::string_view Name(size_t index) const;

    std::string_view mBytes;
    /// The file behind the bytes; none for a bundle in memory.
    std::unique_ptr<MappedFile> mMapped;
    /// The table of a mapped file, or all bytes of a bundle in memory.
    std::unique_ptr<char[]> mOwned;
    const BundleRecord* mRecords = nullptr;
    size_t mCount = 0;
    const char* mTexts = nullptr;
};

}  // namespace Quillory
