#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Quillory {

/// Enciphers bytes with DES in CBC mode. For data that peers exchange in this form; it keeps no secret today.
class Coder {
public:
    using Block = std::array<uint8_t, 8>;

    /// From the configuration, before the first use.
    static void SetKey(const Block& EncryKey, const Block& EncryKeyIv);

    // Both throw `Error` while no key is set.

    /// Nothing for nothing.
    static std::string Encrypt(std::string_view inData);
    /// Throws `Error` for what was not enciphered with this key.
    static std::string Decrypt(std::string_view inData);
};

}  // namespace Quillory
