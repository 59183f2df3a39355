#include "core/strings/Md5.h"

#include <fstream>
#include <openssl/evp.h>

#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

EVP_MD_CTX* Context(const std::shared_ptr<void>& state) {
    return static_cast<EVP_MD_CTX*>(state.get());
}

}  // namespace

Md5::Md5() : mState(EVP_MD_CTX_new(), [](void* state) { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(state)); }) {
    if (!EVP_DigestInit_ex(Context(mState), EVP_md5(), nullptr)) throw Error("MD5 is not available");
}

void Md5::Add(std::string_view bytes) {
    EVP_DigestUpdate(Context(mState), bytes.data(), bytes.size());
}

std::string Md5::Hex() {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    EVP_DigestFinal_ex(Context(mState), digest.data(), &size);
    return HexText({reinterpret_cast<const char*>(digest.data()), size});
}

std::string Md5::Of(std::string_view bytes) {
    Md5 sum;
    sum.Add(bytes);
    return sum.Hex();
}

std::optional<std::string> Md5::OfFile(const std::string& file) {
    std::ifstream stream(file, std::ios::binary);
    Md5 sum;
    std::string piece(1 << 16, '\0');
    while (stream.read(piece.data(), piece.size()) || stream.gcount() > 0) {
        sum.Add({piece.data(), static_cast<size_t>(stream.gcount())});
    }
    // Check that the end was reached: a folder can be opened, but not read.
    return stream.eof() && !stream.bad() ? std::optional(sum.Hex()) : std::nullopt;
}

}  // namespace Quillory
