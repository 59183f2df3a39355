#include "core/strings/Coder.h"

#include <openssl/err.h>
#include <openssl/evp.h>

#include "engine/base/Error.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct CoderKey {
    std::optional<Coder::Block> key;
    Coder::Block start;
};

/// Triple DES with three equal keys is plain DES, which the library no longer offers by itself.
std::array<uint8_t, 24> ThreeTimes(const Coder::Block& key) {
    std::array<uint8_t, 24> keys;
    for (size_t i = 0; i < keys.size(); ++i) keys[i] = key[i % key.size()];
    return keys;
}

std::string Run(std::string_view input, bool encrypt) {
    const CoderKey& settings = Runtime::State<CoderKey>();
    if (!settings.key) throw Error("The key of the block cipher is not set");
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string output(input.size() + 8, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(output.data());
    int size = 0, last = 0;
    const bool done =
        EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, ThreeTimes(*settings.key).data(),
                          settings.start.data(), encrypt) &&
        EVP_CipherUpdate(context.get(), bytes, &size, reinterpret_cast<const unsigned char*>(input.data()),
                         static_cast<int>(input.size())) &&
        EVP_CipherFinal_ex(context.get(), bytes + size, &last);
    // What stays in the library's list of errors would be taken for one of the next connection.
    ERR_clear_error();
    if (!done) throw Error(encrypt ? "Cannot encipher" : "Cannot decipher: the data is broken or has another key");
    output.resize(size + last);
    return output;
}

}  // namespace

void Coder::SetKey(const Block& EncryKey, const Block& EncryKeyIv) {
    Runtime::State<CoderKey>() = {EncryKey, EncryKeyIv};
}

std::string Coder::Encrypt(std::string_view inData) {
    return inData.empty() ? std::string() : Run(inData, true);
}

std::string Coder::Decrypt(std::string_view inData) {
    return Run(inData, false);
}

}  // namespace Quillory
