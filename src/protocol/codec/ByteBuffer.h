#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string_view>
#include <utility>

namespace Quillory {

/// A growable buffer for encoded messages. Reusing it avoids an allocation for each message.
class ByteBuffer {
public:
    ByteBuffer() = default;
    ByteBuffer(ByteBuffer&& other) noexcept { *this = std::move(other); }
    /// Takes over the bytes. The other buffer is empty afterwards, and can be used again.
    ByteBuffer& operator=(ByteBuffer&& other) noexcept {
        mBytes = std::move(other.mBytes);
        mSize = std::exchange(other.mSize, 0);
        mLimit = std::exchange(other.mLimit, nullptr);
        return *this;
    }

    size_t Size() const { return mSize; }
    const uint8_t* Data() const { return mBytes.get(); }
    uint8_t* Data() { return mBytes.get(); }
    std::string_view View() const { return {reinterpret_cast<const char*>(mBytes.get()), mSize}; }
    void Clear() { mSize = 0; }

    void Append(std::string_view bytes) { Close(Put(Open(), bytes)); }

    /// Minimum number of bytes that can be written at the cursor that `Open` returns. Pass the final cursor to `Close`,
    /// and don't use the buffer in any other way in between.
    static constexpr size_t Room = 2048;
    uint8_t* Open() { return Ensure(mBytes.get() + mSize); }
    void Close(const uint8_t* cursor) { mSize = cursor - mBytes.get(); }

    /// Makes room for at least `Room` bytes at the cursor. Returns the cursor, which may now be in a new, larger
    /// buffer.
    uint8_t* Ensure(uint8_t* cursor) { return cursor < mLimit ? cursor : Grow(cursor, 0); }
    uint8_t* Put(uint8_t* cursor, std::string_view bytes) {
        if (static_cast<ptrdiff_t>(bytes.size()) >= mLimit - cursor) cursor = Grow(cursor, bytes.size());
        std::memcpy(cursor, bytes.data(), bytes.size());
        return cursor + bytes.size();
    }

private:
    /// Moves the bytes before the cursor to a larger buffer. Returns the cursor in the new buffer, where `needed` bytes
    /// can be written, and then at least `Room` more.
    uint8_t* Grow(uint8_t* cursor, size_t needed);

    std::unique_ptr<uint8_t[]> mBytes;
    size_t mSize = 0;
    /// The buffer grows when the cursor reaches this address, `Room` bytes before the end.
    uint8_t* mLimit = nullptr;
};

}  // namespace Quillory
