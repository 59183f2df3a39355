#include "assets/bundle/BundleFile.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include "assets/bundle/BundleLayout.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

/// Bundles up to this size hold many small assets: all their pages come with one call.
constexpr off_t kSmallBundle = 1 << 20;

std::string_view Map(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) throw Error(std::strerror(errno));
    struct stat info {};
    void* start = MAP_FAILED;
    if (::fstat(file, &info) == 0) {
        const int flags = info.st_size <= kSmallBundle ? MAP_PRIVATE | MAP_POPULATE : MAP_PRIVATE;
        start = ::mmap(nullptr, info.st_size, PROT_READ, flags, file, 0);
    }
    const int reason = errno;
    ::close(file);
    if (start == MAP_FAILED) throw Error(std::strerror(reason));
    return {static_cast<const char*>(start), static_cast<size_t>(info.st_size)};
}

}  // namespace

std::shared_ptr<const BundleFile> BundleFile::Open(const std::string& path, uint32_t check) {
    std::shared_ptr<BundleFile> file(new BundleFile());
    file->mBytes = Map(path);
    if (check != 0 && CheckValue(file->mBytes) != check) throw Error("wrong check value");
    file->CheckTable();
    return file;
}

std::shared_ptr<const BundleFile> BundleFile::FromBytes(std::string_view bytes) {
    std::shared_ptr<BundleFile> file(new BundleFile());
    file->mOwned = std::make_unique_for_overwrite<char[]>(bytes.size());
    std::copy(bytes.begin(), bytes.end(), file->mOwned.get());
    file->mBytes = {file->mOwned.get(), bytes.size()};
    file->CheckTable();
    return file;
}

uint32_t BundleFile::CheckValue(std::string_view bytes) {
    return static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

BundleFile::~BundleFile() {
    if (!mOwned && !mBytes.empty()) ::munmap(const_cast<char*>(mBytes.data()), mBytes.size());
}

void BundleFile::CheckTable() {
    BundleHeader header{};
    if (mBytes.size() < sizeof header) throw Error("no bundle");
    std::memcpy(&header, mBytes.data(), sizeof header);
    if (std::memcmp(header.magic, BundleHeader::kMagic, sizeof header.magic) != 0) throw Error("no bundle");

    const uint64_t tableEnd = sizeof header + uint64_t(header.count) * sizeof(BundleRecord);
    if (tableEnd + header.textSize > mBytes.size()) throw Error("cut short");
    mRecords = reinterpret_cast<const BundleRecord*>(mBytes.data() + sizeof header);
    mTexts = mBytes.data() + tableEnd;
    for (uint32_t i = 0; i < header.count; ++i) {
        const BundleRecord& record = mRecords[i];
        const auto inTexts = [&](uint64_t start, uint32_t size) { return start + size <= header.textSize; };
        const bool inside = record.offset <= mBytes.size() && record.size <= mBytes.size() - record.offset &&
                            inTexts(record.name, record.nameSize) && inTexts(record.title, record.titleSize) &&
                            inTexts(record.kind, record.kindSize);
        if (!inside) throw Error("entry " + std::to_string(i) + " lies outside the file");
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

size_t BundleFile::Find(std::string_view name) const {
    size_t first = 0;
    for (size_t end = mCount; first < end;) {
        const size_t middle = first + (end - first) / 2;
        if (Name(middle) < name) first = middle + 1;
        else end = middle;
    }
    return first < mCount && Name(first) == name ? first : mCount;
}

void BundleFile::Prefetch(size_t index) const {
    if (mOwned) return;
    static const uintptr_t page = ::sysconf(_SC_PAGESIZE);
    const std::string_view bytes = At(index).bytes;
    const uintptr_t start = reinterpret_cast<uintptr_t>(bytes.data()) / page * page;
    const uintptr_t end = reinterpret_cast<uintptr_t>(bytes.data() + bytes.size());
    ::madvise(reinterpret_cast<void*>(start), end - start, MADV_WILLNEED);
}

}  // namespace Quillory
