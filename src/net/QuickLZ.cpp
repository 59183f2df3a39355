#include "net/QuickLZ.h"

#include "net/sockets/ConvertEndianHelper.h"

namespace Quillory {

namespace {

/// A match: `length` bytes are copied from the position `source` in the output. The encoded match takes `codeSize`
/// bytes of input.
struct Match {
    int source;
    int length;
    int codeSize;
};

/// Stores the output positions of sequences of three bytes, by their hash. At levels 1 and 2, a match refers to earlier
/// output by this hash, so the compressor and this class must fill their tables in exactly the same way.
template <int Slots, int Entries>
class HashedPositions {
public:
    HashedPositions() { mTable.fill(-1); }

    void AfterLiteral(const uint8_t* output, int position) { EnterUpTo(output, position - 3); }
    /// Adds the first position of the match to the table, but not those inside the match. The compressor does the same.
    void AfterMatch(const uint8_t* output, int start, int end) {
        EnterUpTo(output, start);
        mNext = end;
    }

protected:
    int At(int slot, int entry) const { return mTable[slot * Entries + entry]; }

private:
    void EnterUpTo(const uint8_t* output, int last) {
        for (; mNext <= last; ++mNext) {
            const int slot = Hash(output[mNext] | output[mNext + 1] << 8 | output[mNext + 2] << 16);
            mTable[slot * Entries + mWritten[slot]++ % Entries] = mNext;
        }
    }
    static int Hash(int value) {
        const int mixed = Entries == 1 ? value >> 12 : value >> 9 ^ value >> 13;
        return (mixed ^ value) & (Slots - 1);
    }

    std::array<int, Slots * Entries> mTable;
    std::array<uint8_t, Slots> mWritten = {};
    int mNext = 0;
};

Match ReadHashed(uint32_t code, int source, int length) {
    if (length > 0) return {source, length + 2, 2};
    return {source, static_cast<int>(code >> 16 & 0xFF), 3};
}

struct Level1 : HashedPositions<4096, 1> {
    Match Read(uint32_t code, int) const { return ReadHashed(code, At(code >> 4 & 0xFFF, 0), code & 15); }
};

struct Level2 : HashedPositions<2048, 4> {
    Match Read(uint32_t code, int) const { return ReadHashed(code, At(code >> 5 & 0x7FF, code & 3), code >> 2 & 7); }
};

struct Level3 {
    Match Read(uint32_t code, int position) const {
        const auto match = [position](uint32_t distance, uint32_t length, int codeSize) {
            return Match{position - static_cast<int>(distance), static_cast<int>(length), codeSize};
        };
        if ((code & 3) == 0) return match((code & 0xFF) >> 2, 3, 1);
        if ((code & 3) == 1) return match((code & 0xFFFF) >> 2, 3, 2);
        if ((code & 3) == 2) return match((code & 0xFFFF) >> 6, (code >> 2 & 15) + 3, 2);
        if ((code & 127) != 3) return match(code >> 7 & 0x1FFFF, (code >> 2 & 31) + 2, 3);
        return match(code >> 15, (code >> 7 & 255) + 3, 4);
    }
    void AfterLiteral(const uint8_t*, int) {}
    void AfterMatch(const uint8_t*, int, int) {}
};

/// The compressed data. Reading beyond its end returns zeros and sets `Broken`.
class Input {
public:
    explicit Input(std::span<const uint8_t> data) : mData(data) {}

    uint32_t Peek() const {
        if (mData.size() >= 4) return ConvertEndianHelper::Read<uint32_t>(mData.data());
        uint8_t bytes[4] = {};
        std::copy(mData.begin(), mData.end(), bytes);
        return ConvertEndianHelper::Read<uint32_t>(bytes);
    }
    void Skip(size_t count) {
        mBroken |= count > mData.size();
        mData = mData.subspan(std::min(count, mData.size()));
    }
    uint8_t Next() {
        const uint8_t byte = mData.empty() ? 0 : mData[0];
        Skip(1);
        return byte;
    }
    bool Broken() const { return mBroken; }

private:
    std::span<const uint8_t> mData;
    bool mBroken = false;
};

constexpr uint32_t kSentinel = 1;
/// If a literal is at most this far from the last byte, only literals follow.
constexpr int kTail = 10;

/// Reads the literals at the end. The control words have no meaning there, but are still part of the data.
bool ReadTail(Input& input, uint32_t control, std::span<uint8_t> rest) {
    for (uint8_t& byte : rest) {
        if (control == kSentinel) {
            input.Skip(4);
            control = 1u << 31;
        }
        byte = input.Next();
        control >>= 1;
    }
    return !input.Broken();
}

template <class Level>
bool Unpack(Input input, std::span<uint8_t> output) {
    Level level;
    const int size = static_cast<int>(output.size());
    uint32_t control = kSentinel;
    for (int position = 0; position < size && !input.Broken();) {
        if (control == kSentinel) {
            control = input.Peek();
            input.Skip(4);
        }
        const bool isMatch = control & 1;
        if (!isMatch && position >= size - 1 - kTail) return ReadTail(input, control, output.subspan(position));
        control >>= 1;
        if (!isMatch) {
            output[position++] = input.Next();
            level.AfterLiteral(output.data(), position);
            continue;
        }
        const Match match = level.Read(input.Peek(), position);
        input.Skip(match.codeSize);
        if (match.source < 0 || match.source >= position) return false;
        if (match.length < 3 || match.length > size - position) return false;
        // Copy byte by byte, because source and target may overlap.
        for (int i = 0; i < match.length; ++i) output[position + i] = output[match.source + i];
        level.AfterMatch(output.data(), position, position + match.length);
        position += match.length;
    }
    return !input.Broken();
}

struct Header {
    bool packed;
    int level;
    uint32_t size;
    uint32_t packedSize;
    uint32_t unpackedSize;
};

std::optional<Header> ReadHeader(std::span<const uint8_t> block) {
    if (block.size() < 3) return std::nullopt;
    const uint8_t flags = block[0];
    if ((flags & 0x70) != 0x40) return std::nullopt;
    Header header{(flags & 1) != 0, flags >> 2 & 3, 3, block[1], block[2]};
    if (flags & 2) {
        if (block.size() < 9) return std::nullopt;
        header.size = 9;
        header.packedSize = ConvertEndianHelper::Read<uint32_t>(&block[1]);
        header.unpackedSize = ConvertEndianHelper::Read<uint32_t>(&block[5]);
    }
    return header;
}

}  // namespace

int QuickLZ::Decompress(std::span<const uint8_t> block, std::span<uint8_t> target) {
    const auto header = ReadHeader(block);
    if (!header || header->packedSize < header->size || header->packedSize > block.size()) return -1;
    if (header->unpackedSize > target.size()) return -1;
    const auto data = block.first(header->packedSize).subspan(header->size);
    const auto output = target.first(header->unpackedSize);
    bool good = false;
    if (!header->packed) {
        good = data.size() == output.size();
        if (good) std::copy(data.begin(), data.end(), output.begin());
    } else if (header->level == 1) {
        good = Unpack<Level1>(Input(data), output);
    } else if (header->level == 2) {
        good = Unpack<Level2>(Input(data), output);
    } else if (header->level == 3) {
        good = Unpack<Level3>(Input(data), output);
    }
    return good ? static_cast<int>(output.size()) : -1;
}

}  // namespace Quillory
