#include "core/strings/Coder.h"

#include <openssl/err.h>
#include <openssl/evp.h>

#include "core/Settings.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

/// Size in bytes of the blocks that DES encrypts, and also of its key.
constexpr size_t kBlockSize = 8;

/// Returns the value of a setting that contains 8 bytes as hexadecimal digits. Throws `Error` if its length is wrong.
std::string BlockFromSetting(const char* setting) {
    std::string block = StringUtility::HexStringToByteArray(Settings::Get(setting));
    if (block.size() != kBlockSize) throw Error(Format("The setting {0} must have 8 bytes", setting));
    return block;
}

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

/// Encrypts or decrypts the input with DES, the format that users of `Coder` need.
std::string Crypt(std::string_view input, bool encrypt) {
    const std::string key = BlockFromSetting("cipher-key"), initialVector = BlockFromSetting("cipher-vector");
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);

    // The last block is padded, so the output can be longer than the input.
    std::string output(input.size() + kBlockSize, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(output.data());
    int size = 0, last = 0;
    const bool done =
        // Triple DES with three equal keys is plain DES, which the library no longer offers directly.
        EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, Bytes(key + key + key), Bytes(initialVector),
                          encrypt) &&
        EVP_CipherUpdate(context.get(), bytes, &size, Bytes(input), static_cast<int>(input.size())) &&
        EVP_CipherFinal_ex(context.get(), bytes + size, &last);

    // Clear the library's error queue. Otherwise, the next network connection would take an error of this call for its
    // own.
    ERR_clear_error();
    if (!done) throw Error(encrypt ? "Encryption failed" : "Decryption failed: corrupt data or wrong key");
    output.resize(size + last);
    return output;
}

}  // namespace

std::string Coder::Encrypt(std::string_view inData) {
    return inData.empty() ? std::string() : Crypt(inData, /*encrypt=*/true);
}

std::string Coder::Decrypt(std::string_view inData) {
    return Crypt(inData, /*encrypt=*/false);
}

}  // namespace Quillory
