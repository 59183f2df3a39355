#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Enciphers bytes with DES in CBC mode, for data that has to be in this form; nothing in the game uses it today. The
/// key and the start vector are the settings "cipher-key" and "cipher-vector"; without them both operations throw
/// `Error`.
class Coder {
public:
    /// The enciphered bytes; nothing for nothing.
    static std::string Encrypt(std::string_view inData);
    /// The plain bytes. Throws `Error` for what was not enciphered with this key.
    static std::string Decrypt(std::string_view inData);
};

}  // namespace Quillory
