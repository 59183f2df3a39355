#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Encrypts bytes with DES in CBC mode, for data that requires this format. The game doesn't use it at present. The key
/// and the initialization vector are the settings "cipher-key" and "cipher-vector"; without them, both functions throw
/// `Error`.
class Coder {
public:
    /// Returns an empty string if `inData` is empty.
    static std::string Encrypt(std::string_view inData);
    /// Throws `Error` if the data is corrupt or was encrypted with another key.
    static std::string Decrypt(std::string_view inData);
};

}  // namespace Quillory
