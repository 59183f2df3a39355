#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Check values and the Base64 form of texts. An MD5 is 32 lower-case digits.
namespace Quillory::Util {

std::string md5(std::string_view source);
std::string HashToMD5Hex(std::string_view sourceStr);
std::string Md5Sum(std::string_view bytes);
/// The MD5 of a file. Throws `Error` when the file cannot be read.
std::string md5file(const std::string& file);
uint32_t crcMake(std::string_view str);

std::string Encode(std::string_view message);
/// The bytes of a Base64 text. White space is skipped; other invalid input throws `Error`.
std::string Decode(std::string_view message);

}  // namespace Quillory::Util
