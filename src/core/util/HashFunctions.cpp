#include "core/util/HashFunctions.h"

#include <openssl/evp.h>

#include "core/strings/Crc32.h"
#include "core/strings/Md5.h"
#include "engine/base/Error.h"

namespace Quillory {

std::string Util::md5(std::string_view source) {
    return Md5::Of(source);
}

std::string Util::HashToMD5Hex(std::string_view sourceStr) {
    return Md5::Of(sourceStr);
}

std::string Util::Md5Sum(std::string_view bytes) {
    return Md5::Of(bytes);
}

std::string Util::md5file(const std::string& file) {
    auto sum = Md5::OfFile(file);
    if (!sum) throw Error("md5file() fail, error:cannot read " + file);
    return std::move(*sum);
}

uint32_t Util::crcMake(std::string_view str) {
    return GetCRC32::crcMake(str);
}

/// Applies `convert` to `from`. Writes the result to `to`, which must be large enough, and returns its size.
static int Convert(int (*convert)(unsigned char*, const unsigned char*, int), std::string& to, std::string_view from) {
    return convert(reinterpret_cast<unsigned char*>(to.data()), reinterpret_cast<const unsigned char*>(from.data()),
                   static_cast<int>(from.size()));
}

std::string Util::Encode(std::string_view message) {
    std::string text((message.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(Convert(EVP_EncodeBlock, text, message));
    return text;
}

std::string Util::Decode(std::string_view message) {
    std::string text(message);
    std::erase_if(text, [](char sign) { return sign == ' ' || sign == '\t' || sign == '\n' || sign == '\r'; });
    // Four characters stand for three bytes. The last group may end with one or two "=", each for a missing byte.
    const size_t paddingStart = std::min(text.find('='), text.size());
    const size_t padding = text.size() - paddingStart;
    const bool hasValidLength =
        text.size() % 4 == 0 && padding <= 2 && text.find_first_not_of('=', paddingStart) == text.npos;
    std::string bytes(text.size() / 4 * 3, '\0');
    if (!hasValidLength || Convert(EVP_DecodeBlock, bytes, text) != static_cast<int>(bytes.size())) {
        throw Error("Invalid Base64");
    }
    // `EVP_DecodeBlock` writes a 0 for each missing byte.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

}  // namespace Quillory
