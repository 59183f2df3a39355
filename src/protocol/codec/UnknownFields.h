#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Quillory {

/// Encoded fields that aren't in the schema. The object is only as large as a pointer, because few messages have such
/// fields.
class UnknownFields {
public:
    UnknownFields() = default;
    UnknownFields(const UnknownFields& other) { *this = other; }
    UnknownFields(UnknownFields&&) = default;
    UnknownFields& operator=(UnknownFields&&) = default;
    UnknownFields& operator=(const UnknownFields& other) {
        if (this != &other) mBytes = other.Empty() ? nullptr : std::make_unique<std::string>(*other.mBytes);
        return *this;
    }

    bool Empty() const { return !mBytes || mBytes->empty(); }
    std::string_view Bytes() const { return mBytes ? std::string_view(*mBytes) : std::string_view(); }
    void Append(std::string_view bytes) {
        if (!mBytes) mBytes = std::make_unique<std::string>();
        mBytes->append(bytes);
    }
    void Clear() {
        if (mBytes) mBytes->clear();
    }

private:
    std::unique_ptr<std::string> mBytes;
};

}  // namespace Quillory
