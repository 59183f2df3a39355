/*
 * Gives access to the entries of a bundle through views, without copying each entry. Both
 * factories set `mBytes` and then call `ReadTable`, which checks every record once. `At`, `Name`
 * and `Find` rely on these checks and don't repeat them, so an index must be below `Count()`. The
 * views point into the mapping or into `mOwned`, so they are valid only as long as the
 * `BundleFile` exists.
 */
#include "assets/bundle/BundleFile.h"

#include <zlib.h>

#include "assets/bundle/BundleLayout.h"
#include "assets/bundle/MappedFile.h"
#include "engine/base/Error.h"

namespace Quillory {

std::shared_ptr<const BundleFile> BundleFile::Open(const std::string& path, uint32_t check) {
    std::shared_ptr<BundleFile> bundle(new BundleFile());
    bundle->mMapped = std::make_unique<MappedFile>(path);
    bundle->mBytes = bundle->mMapped->Bytes();
    if (check != 0 && Checksum(bundle->mBytes) != check) throw Error("wrong checksum");
    bundle->ReadTable();
    return bundle;
}

std::shared_ptr<const BundleFile> BundleFile::FromBytes(std::string_view bytes) {
    std::shared_ptr<BundleFile> bundle(new BundleFile());
    bundle->mBytes = {bundle->Copy(bytes), bytes.size()};
    bundle->ReadTable();
    return bundle;
}

// Replaces `mOwned`, so it may run only once per bundle: a second call would free the buffer that
// `mBytes` or the table points to.
const char* BundleFile::Copy(std::string_view bytes) {
    mOwned = std::make_unique_for_overwrite<char[]>(bytes.size());
    std::copy(bytes.begin(), bytes.end(), mOwned.get());
    return mOwned.get();
}

uint32_t BundleFile::Checksum(std::string_view bytes) {
    return static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

// Defined here because `unique_ptr` needs the complete `MappedFile` to delete it, and the header
// only declares that class.
BundleFile::~BundleFile() = default;

static BundleHeader ReadHeader(std::string_view bytes) {
    BundleHeader header{};
    if (bytes.size() < sizeof header) throw Error("not a bundle file");
    std::memcpy(&header, bytes.data(), sizeof header);
    if (std::memcmp(header.magic, BundleHeader::kMagic, sizeof header.magic) != 0) throw Error("not a bundle file");
    return header;
}

void BundleFile::ReadTable() {
    const BundleHeader header = ReadHeader(mBytes);
    // Calculated in 64 bits, as a damaged `count` times 40 bytes per record could overflow 32
    // bits. Four records end at 16 + 4 * 40 = 176.
    const uint64_t tableEnd = sizeof header + uint64_t(header.count) * sizeof(BundleRecord);
    const uint64_t textEnd = tableEnd + header.textSize;
    if (textEnd > mBytes.size()) throw Error("cut short");

    // Copy the table of a mapped file: another process could still change it after these checks.
    const char* table = mMapped ? Copy(mBytes.substr(0, textEnd)) : mBytes.data();
    // The records need 8-byte alignment. The buffer from `new` is aligned, and the header's 16
    // bytes keep it so.
    mRecords = reinterpret_cast<const BundleRecord*>(table + sizeof header);
    mTexts = table + tableEnd;

    // `start` is 64 bits wide so that the sum can't wrap around.
    const auto isInTexts = [&](uint64_t start, uint32_t size) { return start + size <= header.textSize; };
    for (uint32_t i = 0; i < header.count; ++i) {
        const BundleRecord& record = mRecords[i];
        // Don't add the offset and the size: the sum could overflow.
        const bool isInFile = record.offset <= mBytes.size() && record.size <= mBytes.size() - record.offset;
        const bool hasTexts = isInTexts(record.name, record.nameSize) && isInTexts(record.title, record.titleSize) &&
                              isInTexts(record.kind, record.kindSize);
        if (!isInFile || !hasTexts) throw Error("entry " + std::to_string(i) + " lies outside the file");
    }
    mCount = header.count;
}

std::string_view BundleFile::Name(size_t index) const {
    return Text(mRecords[index].name, mRecords[index].nameSize);
}

BundleFile::Entry BundleFile::At(size_t index) const {
    const BundleRecord& record = mRecords[index];
    return {Name(index), Text(record.title, record.titleSize), Text(record.kind, record.kindSize),
            mBytes.substr(record.offset, record.size)};
}

// Binary search for the first name that isn't less than `name`, so the records must be sorted by
// name. Among "a", "b", "b", "empty", a search for "b" narrows the end from 4 to 2 to 1, then
// moves `first` to 1.
size_t BundleFile::Find(std::string_view name) const {
    size_t first = 0;
    for (size_t end = mCount; first < end;) {
        const size_t middle = first + (end - first) / 2;
        if (Name(middle) < name) first = middle + 1;
        else end = middle;
    }
    return first < mCount && Name(first) == name ? first : mCount;
}

bool BundleFile::Intact() const {
    return !mMapped || mMapped->Intact();
}

void BundleFile::Prefetch(size_t index) const {
    if (mMapped) MappedFile::Prefetch(At(index).bytes);
}

}  // namespace Quillory
