#include "net/MessagePacker.h"

#include "core/profiling/ProfilerSample.h"
#include "engine/base/Debug.h"
#include "net/Bytes.h"
#include "net/sockets/NetDefines.h"
#include "net/sockets/RingBuffer.h"
#include "protocol/codec/Codec.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

namespace {

struct EncodingBuffer {
    ByteBuffer bytes;
};

}  // namespace

std::string_view MessagePacker::GetMemoryStream(const AnyMessage& message) {
    ByteBuffer& stream = Runtime::State<EncodingBuffer>().bytes;
    stream.Clear();
    if (message) Encode(*message.Type(), message.Get(), stream);
    return stream.View();
}

void MessagePacker::ClearPBWriterCache() {
    Runtime::State<EncodingBuffer>().bytes = {};
}

void MessagePacker::PackMessage(RingBuffer& buffer, int tMsgId, AnyMessage message) {
    const ProfilerSample sample("PB:PackMsg");
    PackData2Buffer(buffer, tMsgId, GetMemoryStream(message));
}

void MessagePacker::PackData2Buffer(RingBuffer& buffer, int tMsgId, std::string_view body) {
    const size_t length = NetDefines::MSG_HEAD_LENGTH + body.size();
    const auto room = buffer.Room();
    if (length > room.size()) return Debug::LogError("BufData length is not enough,tMsgId :{0}", tMsgId);
    MsgHead{static_cast<int32_t>(length), tMsgId}.EncodeNoGC(room.data());
    std::copy(body.begin(), body.end(), room.begin() + NetDefines::MSG_HEAD_LENGTH);
    buffer.Extend(static_cast<int>(length));
}

AnyMessage MessagePacker::UnpackMessage(std::string_view body, const MessageType& type) {
    const ProfilerSample sample("PB:UnPackMsg");
    AnyMessage message = ProtoFactory::Get(type);
    try {
        Decode(type, body, message.Get());
    } catch (const Error& error) {
        Debug::LogError("{0}  data:{1} size:{2} ms size: {2}", error.what(), type.name, body.size());
        return {};
    }
    return message;
}

std::string MessagePacker::PbSerialize2Bytes(AnyMessage message) {
    return std::string(GetMemoryStream(message));
}

}  // namespace Quillory
