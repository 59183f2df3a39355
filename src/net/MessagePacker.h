#pragma once

#include <string>
#include <string_view>

namespace Quillory {

class AnyMessage;
struct MessageType;
class RingBuffer;

/// Encodes messages as frames, and decodes the bodies of frames.
class MessagePacker {
public:
    /// Appends the message as a frame, without a body if the message is null. Returns the message to its pool.
    static void PackMessage(RingBuffer& buffer, int tMsgId, AnyMessage message);
    /// Appends a frame with a body that is already encoded. If there isn't enough room, logs an error and appends
    /// nothing.
    static void PackData2Buffer(RingBuffer& buffer, int tMsgId, std::string_view body);

    /// Decodes the body of a frame. If it is malformed, logs an error and returns null.
    static AnyMessage UnpackMessage(std::string_view body, const MessageType& type);
    static std::string PbSerialize2Bytes(AnyMessage message);
    /// Returns the encoded message. Valid until the next message is encoded.
    static std::string_view GetMemoryStream(const AnyMessage& message);
    /// Frees the memory used for encoding messages.
    static void ClearPBWriterCache();
};

}  // namespace Quillory
