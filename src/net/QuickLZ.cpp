#include "net/QuickLZ.h"

#include <bit>

#include "net/sockets/ConvertEndianHelper.h"

namespace Quillory {

// A compressed block consists of a header (see `ReadHeader`) and the compressed data (see `ControlWord`).

namespace {

/// A part of the output that repeats earlier output: `length` bytes from the position `source`. The encoded match takes
/// `codeSize` bytes of input.
struct Match {
    int source;
    int length;
    int codeSize;
};

/// Shorter repetitions aren't encoded as matches.
constexpr int kMinMatchLength = 3;

/// Returns `count` bits of an encoded match, starting with bit `first`. Bit 0 is the lowest one.
constexpr uint32_t Bits(uint32_t code, int first, int count) {
    return code >> first & ((1u << count) - 1);
}

/// Stores the output positions of sequences of three bytes, by their hash. At levels 1 and 2, a match refers to earlier
/// output by this hash, so the compressor and this class must fill their tables in exactly the same way.
template <int Slots, int Entries>
class HashedPositions {
public:
    HashedPositions() { mTable.fill(-1); }

    /// Called with the position after the literal. Adds the position of the last three bytes, which are complete now.
    void AfterLiteral(const uint8_t* output, int position) { EnterUpTo(output, position - 3); }
    /// Adds the first position of the match to the table, but not those inside the match. The compressor does the same.
    void AfterMatch(const uint8_t* output, int start, int end) {
        EnterUpTo(output, start);
        mNext = end;
    }

protected:
    /// Returns an output position, or -1 if nothing was stored there yet.
    int At(int slot, int entry) const { return mTable[slot * Entries + entry]; }

private:
    void EnterUpTo(const uint8_t* output, int last) {
        for (; mNext <= last; ++mNext) {
            const int slot = Hash(output[mNext] | output[mNext + 1] << 8 | output[mNext + 2] << 16);
            // Each slot keeps the latest positions: the oldest entry is overwritten first.
            mTable[slot * Entries + mWritten[slot] % Entries] = mNext;
            ++mWritten[slot];
        }
    }
    static int Hash(int value) {
        const int mixed = Entries == 1 ? value >> 12 : value >> 9 ^ value >> 13;
        return (mixed ^ value) & (Slots - 1);
    }

    std::array<int, Slots * Entries> mTable;
    /// Number of positions that were written to each slot. May wrap around, because `Entries` divides 256.
    std::array<uint8_t, Slots> mWritten = {};
    /// The first output position that hasn't been added to the table.
    int mNext = 0;
};

// Each level encodes matches in a different way. `Read` decodes one from `code`: the next four bytes of input, of which
// a match may use fewer. `position` is the current position in the output.

/// Completes a match of level 1 or 2. Its first two bytes contain a short length, reduced by 2. If `shortLength` is 0,
/// the length is in the third byte instead.
Match ReadHashed(uint32_t code, int source, uint32_t shortLength) {
    if (shortLength > 0) return {.source = source, .length = static_cast<int>(shortLength) + 2, .codeSize = 2};
    return {.source = source, .length = static_cast<int>(Bits(code, 16, 8)), .codeSize = 3};
}

struct Level1 : HashedPositions<4096, 1> {
    Match Read(uint32_t code, int) const {
        const uint32_t shortLength = Bits(code, 0, 4), hash = Bits(code, 4, 12);
        return ReadHashed(code, At(hash, 0), shortLength);
    }
};

struct Level2 : HashedPositions<2048, 4> {
    Match Read(uint32_t code, int) const {
        const uint32_t entry = Bits(code, 0, 2), shortLength = Bits(code, 2, 3), hash = Bits(code, 5, 11);
        return ReadHashed(code, At(hash, entry), shortLength);
    }
};

struct Level3 {
    /// Decodes a match, which contains the distance to the earlier output. The two lowest bits select how distance and
    /// length are encoded: the shorter the match and the distance, the fewer bytes are needed.
    Match Read(uint32_t code, int position) const {
        const auto match = [position](uint32_t distance, uint32_t length, int codeSize) {
            return Match{position - static_cast<int>(distance), static_cast<int>(length), codeSize};
        };
        // `Bits(code, first, count)` returns `count` bits, starting with bit `first`.
        switch (Bits(code, 0, 2)) {
            case 0: return match(Bits(code, 2, 6), kMinMatchLength, /*codeSize=*/1);
            case 1: return match(Bits(code, 2, 14), kMinMatchLength, /*codeSize=*/2);
            case 2: return match(Bits(code, 6, 10), Bits(code, 2, 4) + kMinMatchLength, /*codeSize=*/2);
            default: break;
        }
        // Here, the minimum length is stored as 1, because 0 marks the longest encoding.
        const uint32_t shortLength = Bits(code, 2, 5);
        if (shortLength != 0) return match(Bits(code, 7, 17), shortLength - 1 + kMinMatchLength, /*codeSize=*/3);
        return match(Bits(code, 15, 17), Bits(code, 7, 8) + kMinMatchLength, /*codeSize=*/4);
    }
    void AfterLiteral(const uint8_t*, int) {}
    void AfterMatch(const uint8_t*, int, int) {}
};

/// The compressed data. Reading beyond its end returns zeros and sets `Broken`.
class Input {
public:
    explicit Input(std::span<const uint8_t> data) : mData(data) {}

    /// Returns the next four bytes as a little-endian number, without removing them.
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

/// The compressed data consists of literals, which are single bytes of the output, and matches, which repeat earlier
/// output. Before every 31 of them, there is a control word of 32 bits. It contains one bit for each of the 31,
/// starting with the lowest: 0 for a literal, 1 for a match. The highest bit is always 1, and marks the end of the
/// word.
class ControlWord {
public:
    /// Returns whether a match comes next. Reads the next control word if the current one is used up.
    bool IsMatchNext(Input& input) {
        if (mBits == kOnlyEndMark) {
            mBits = input.Peek();
            input.Skip(4);
        }
        return mBits & 1;
    }
    void Advance() { mBits >>= 1; }
    /// Returns the number of literals and matches before the next control word.
    int CountUntilNextWord() const { return std::bit_width(mBits) - 1; }

private:
    static constexpr uint32_t kOnlyEndMark = 1;

    uint32_t mBits = kOnlyEndMark;
};

/// The compressor doesn't look for matches in the last bytes: if at most this many bytes follow a literal, they are all
/// literals.
constexpr int kMaxTailLength = 10;

/// Reads the literals at the end. There is still a control word before every 31 of them, but its content is ignored.
/// `untilControl` is the number of literals before the next control word.
bool ReadTail(Input& input, int untilControl, std::span<uint8_t> rest) {
    for (uint8_t& byte : rest) {
        if (untilControl == 0) {
            input.Skip(4);
            untilControl = 31;
        }
        byte = input.Next();
        --untilControl;
    }
    return !input.Broken();
}

/// Decompresses the data after the header: literals, which are single bytes of the output, and matches, which repeat
/// earlier output. `Level` decodes the matches, because each compression level encodes them in a different way. At some
/// levels, it also has to remember the positions of the output. Returns false if the data is malformed.
template <class Level>
bool Unpack(Input input, std::span<uint8_t> output) {
    Level level;
    ControlWord control;
    const int size = static_cast<int>(output.size());
    int position = 0;
    while (position < size && !input.Broken()) {
        if (!control.IsMatchNext(input)) {
            // The compressor doesn't look for matches in the last bytes.
            const bool onlyLiteralsFollow = position >= size - 1 - kMaxTailLength;
            if (onlyLiteralsFollow) return ReadTail(input, control.CountUntilNextWord(), output.subspan(position));
            control.Advance();
            output[position] = input.Next();
            ++position;
            level.AfterLiteral(output.data(), position);
            continue;
        }

        control.Advance();
        const Match match = level.Read(input.Peek(), position);
        input.Skip(match.codeSize);
        if (match.source < 0 || match.source >= position) return false;
        if (match.length < kMinMatchLength || match.length > size - position) return false;
        // Copy byte by byte, because source and target may overlap.
        for (int i = 0; i < match.length; ++i) output[position + i] = output[match.source + i];
        level.AfterMatch(output.data(), position, position + match.length);
        position += match.length;
    }
    return !input.Broken();
}

struct Header {
    /// If false, the header is followed by the output itself.
    bool isCompressed;
    int level;
    uint32_t headerSize;
    /// Size of the whole block, including the header.
    uint32_t blockSize;
    uint32_t outputSize;
};

/// Reads the header: one byte of flags, then the sizes of the block and of the output. The sizes take one byte each in
/// a short header, four bytes each in a long one. Bits of the flags:
/// - 0: whether the block is compressed
/// - 1: whether the header is long
/// - 2 and 3: the level
/// - 4 to 6: always 0, 0, 1
std::optional<Header> ReadHeader(std::span<const uint8_t> block) {
    constexpr size_t kShortSize = 3, kLongSize = 9;
    if (block.size() < kShortSize) return std::nullopt;
    const uint8_t flags = block[0];
    if ((flags & 0x70) != 0x40) return std::nullopt;
    Header header{.isCompressed = (flags & 1) != 0,
                  .level = flags >> 2 & 3,
                  .headerSize = kShortSize,
                  .blockSize = block[1],
                  .outputSize = block[2]};
    const bool isLong = flags & 2;
    if (isLong) {
        if (block.size() < kLongSize) return std::nullopt;
        header.headerSize = kLongSize;
        header.blockSize = ConvertEndianHelper::Read<uint32_t>(&block[1]);
        header.outputSize = ConvertEndianHelper::Read<uint32_t>(&block[5]);
    }
    return header;
}

}  // namespace

int QuickLZ::Decompress(std::span<const uint8_t> block, std::span<uint8_t> target) {
    const auto header = ReadHeader(block);
    if (!header || header->blockSize < header->headerSize || header->blockSize > block.size()) return -1;
    if (header->outputSize > target.size()) return -1;
    const auto data = block.first(header->blockSize).subspan(header->headerSize);
    const auto output = target.first(header->outputSize);

    bool good = false;
    if (!header->isCompressed) {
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
