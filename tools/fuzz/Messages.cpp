#include "Fuzz.h"
#include "protocol/codec/Codec.h"
#include "protocol/pool/ProtoFactory.h"
#include "protocol/types/MessageLibrary.h"

using namespace Quillory;

/// Decodes the input as a message whose type depends on the first two bytes. Encoding and decoding the result again
/// must not change it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 2) return 0;
    const auto types = MessageLibrary::Messages();
    const MessageType& type = *types[(data[0] | data[1] << 8) % types.size()];
    const FuzzRun run;
    AnyMessage message = ProtoFactory::Get(type), again = ProtoFactory::Get(type);
    try {
        Decode(type, {reinterpret_cast<const char*>(data) + 2, size - 2}, message.Get());
    } catch (const Error&) {
        return 0;
    }
    ByteBuffer bytes;
    Encode(type, message.Get(), bytes);
    Decode(type, bytes.View(), again.Get());
    if (!Equal(type, message.Get(), again.Get())) std::abort();
    return 0;
}
