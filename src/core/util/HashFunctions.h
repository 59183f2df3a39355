#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Hashes, checksums and Base64. MD5 hashes are 32 lower-case hexadecimal digits.
namespace Quillory::Util {

std::string md5(std::string_view source);
std::string HashToMD5Hex(std::string_view sourceStr);
std::string Md5Sum(std::string_view bytes);
/// Returns the MD5 hash of a file. Throws `Error` if the file can't be read.
std::string md5file(const std::string& file);
uint32_t crcMake(std::string_view str);

std::string Encode(std::string_view message);
/// Decodes Base64. Skips white space; throws `Error` for other invalid input.
std::string Decode(std::string_view message);

}  // namespace Quillory::Util
