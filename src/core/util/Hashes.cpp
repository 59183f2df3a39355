#include "core/util/Hashes.h"

#include <fstream>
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
    std::ifstream stream(file, std::ios::binary);
    Md5 sum;
    std::string piece(1 << 16, '\0');
    while (stream.read(piece.data(), piece.size()) || stream.gcount() > 0) {
        sum.Add({piece.data(), static_cast<size_t>(stream.gcount())});
    }
    // A folder opens but does not read.
    if (!stream.eof() || stream.bad()) throw Error("md5file() fail, error:cannot read " + file);
    return sum.Hex();
}

uint32_t Util::crcMake(std::string_view str) {
    return GetCRC32::crcMake(str);
}

std::string Util::Encode(std::string_view message) {
    std::string text((message.size() + 2) / 3 * 4 + 1, '\0');
    const auto* bytes = reinterpret_cast<const unsigned char*>(message.data());
    text.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes, static_cast<int>(message.size())));
    return text;
}

std::string Util::Decode(std::string_view message) {
    std::string text(message);
    std::erase_if(text, [](char sign) { return sign == ' ' || sign == '\t' || sign == '\n' || sign == '\r'; });
    const size_t filled = std::min(text.find('='), text.size());
    const size_t filling = text.size() - filled;
    std::string bytes(text.size() / 4 * 3, '\0');
    const bool isWhole = text.size() % 4 == 0 && filling <= 2 && text.find_first_not_of('=', filled) == text.npos;
    const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                     reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    if (!isWhole || size != static_cast<int>(bytes.size())) throw Error("Not a Base64 text");
    bytes.resize(size - filling);
    return bytes;
}

}  // namespace Quillory
