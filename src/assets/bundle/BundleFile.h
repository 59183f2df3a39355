#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Quillory {

struct BundleRecord;
class MappedFile;

/// A file that contains named assets, written by `BundleWriter`. Opening it checks that all entries are inside the
/// file.
class BundleFile {
public:
    struct Entry {
        std::string_view name;
        /// The asset's name without path and extension, in its original case.
        std::string_view title;
        /// Type of the asset, such as "texture".
        std::string_view kind;
        std::string_view bytes;
    };

    /// Opens a bundle file. Throws `Error` if the file can't be read, or if its checksum isn't `check`. If `check` is
    /// 0, the checksum isn't verified.
    static std::shared_ptr<const BundleFile> Open(const std::string& path, uint32_t check = 0);
    /// Opens a bundle in memory. Copies the bytes.
    static std::shared_ptr<const BundleFile> FromBytes(std::string_view bytes);

    /// Returns the CRC-32 of a bundle file's content. `Open` can verify it.
    static uint32_t Checksum(std::string_view bytes);

    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    size_t Count() const { return mCount; }
    Entry At(size_t index) const;
    /// Returns the index of the first entry with that name, or `Count()` if there is none. Further entries with the
    /// same name follow directly.
    size_t Find(std::string_view name) const;

    /// Returns false if the file was truncated after it was opened.
    bool Intact() const;
    /// Asks the system to read the entry's bytes into memory in advance.
    void Prefetch(size_t index) const;

private:
    BundleFile() = default;

    const char* Copy(std::string_view bytes);
    /// Reads the table of contents. Throws `Error` if it is malformed, or if an entry is outside the file.
    void ReadTable();
    std::string_view Text(uint32_t start, uint32_t size) const { return {mTexts + start, size}; }
    std::string_view Name(size_t index) const;

    std::string_view mBytes;
    /// The mapped file. Null for a bundle in memory.
    std::unique_ptr<MappedFile> mMapped;
    /// For a mapped file, a copy of its table of contents. For a bundle in memory, a copy of the whole bundle.
    std::unique_ptr<char[]> mOwned;
    const BundleRecord* mRecords = nullptr;
    size_t mCount = 0;
    const char* mTexts = nullptr;
};

}  // namespace Quillory
