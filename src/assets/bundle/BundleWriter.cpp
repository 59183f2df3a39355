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

std::string BundleWriter::Write() {
    std::stable_sort(mEntries.begin(), mEntries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });

    std::string texts;
    std::map<std::string, uint32_t> offsets;
    const auto addText = [&](const std::string& text) {
        const auto [found, isNew] = offsets.try_emplace(text, static_cast<uint32_t>(texts.size()));
        if (isNew) texts += text;
        return found->second;
    };
    std::vector<BundleRecord> records;
    for (const Entry& entry : mEntries) {
        records.push_back({0, entry.bytes.size(), addText(entry.name), uint32_t(entry.name.size()),
                           addText(entry.title), uint32_t(entry.title.size()), addText(entry.kind),
                           uint32_t(entry.kind.size())});
    }

    uint64_t end = sizeof(BundleHeader) + records.size() * sizeof(BundleRecord) + texts.size();
    for (BundleRecord& record : records) {
        record.offset = Aligned(end);
        end = record.offset + record.size;
    }

    BundleHeader header{{}, static_cast<uint32_t>(records.size()), static_cast<uint32_t>(texts.size())};
    std::copy(std::begin(BundleHeader::kMagic), std::end(BundleHeader::kMagic), header.magic);
    std::string out;
    out.reserve(end);
    Append(out, header);
    for (const BundleRecord& record : records) Append(out, record);
    out += texts;
    for (size_t i = 0; i < records.size(); ++i) {
        out.resize(records[i].offset);
        out += mEntries[i].bytes;
    }
    return out;
}

}  // namespace Quillory
