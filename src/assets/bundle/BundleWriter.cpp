#include "assets/bundle/BundleWriter.h"

#include "assets/bundle/BundleLayout.h"

namespace Quillory {

namespace {

uint64_t Aligned(uint64_t offset) {
    return (offset + kBundleAlignment - 1) / kBundleAlignment * kBundleAlignment;
}

template <class T>
void Append(std::string& out, const T& value) {
    out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace

void BundleWriter::Add(std::string name, std::string kind, std::string bytes, std::string title) {
    if (title.empty()) {
        title = name.substr(name.rfind('/') + 1);
        title.resize(std::min(title.find('.'), title.size()));
    }
    mEntries.push_back({std::move(name), std::move(title), std::move(kind), std::move(bytes)});
}

/// Returns the content of the bundle file: the header, one record for each entry, the string table, and the bytes of
/// each entry. The records are sorted by name.
std::string BundleWriter::Write() {
    // Entries with the same name must stay in the order in which they were added.
    std::stable_sort(mEntries.begin(), mEntries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });

    // Create the records and the string table, which contains each string only once.
    std::string stringTable;
    std::map<std::string, uint32_t> stringOffsets;
    const auto addString = [&](const std::string& text) {
        const auto [found, isNew] = stringOffsets.try_emplace(text, static_cast<uint32_t>(stringTable.size()));
        if (isNew) stringTable += text;
        return found->second;
    };
    std::vector<BundleRecord> records;
    for (const Entry& entry : mEntries) {
        records.push_back({.offset = 0,  // Set below, when the size of the string table is known.
                           .size = entry.bytes.size(),
                           .name = addString(entry.name),
                           .nameSize = static_cast<uint32_t>(entry.name.size()),
                           .title = addString(entry.title),
                           .titleSize = static_cast<uint32_t>(entry.title.size()),
                           .kind = addString(entry.kind),
                           .kindSize = static_cast<uint32_t>(entry.kind.size())});
    }

    // Choose the position of each entry's bytes.
    uint64_t fileSize = sizeof(BundleHeader) + records.size() * sizeof(BundleRecord) + stringTable.size();
    for (BundleRecord& record : records) {
        record.offset = Aligned(fileSize);
        fileSize = record.offset + record.size;
    }

    BundleHeader header{.magic = {},
                        .count = static_cast<uint32_t>(records.size()),
                        .textSize = static_cast<uint32_t>(stringTable.size())};
    std::copy(std::begin(BundleHeader::kMagic), std::end(BundleHeader::kMagic), header.magic);

    std::string file;
    file.reserve(fileSize);
    Append(file, header);
    for (const BundleRecord& record : records) Append(file, record);
    file += stringTable;
    for (size_t i = 0; i < records.size(); ++i) {
        file.resize(records[i].offset);  // Adds zeros up to the aligned position.
        file += mEntries[i].bytes;
    }
    return file;
}

}  // namespace Quillory
