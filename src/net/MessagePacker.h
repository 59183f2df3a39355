#pragma once

#include <string>
#include <string_view>

namespace Quillory {

class AnyMessage;
struct MessageType;
class RingBuffer;

/// Turns messages into frames and bodies into messages.
class MessagePacker {
public:
    /// Appends the message's frame; a missing message has no body. The message goes back to its pool.
    static void PackMessage(RingBuffer& buffer, int tMsgId, AnyMessage message);
    /// Appends a frame around an encoded body. One that does not fit is dropped whole, with an error line.
    static void PackData2Buffer(RingBuffer& buffer, int tMsgId, std::string_view body);

    /// Reads a frame's body as a message; none, and an error line, when the bytes are no such message.
    static AnyMessage UnpackMessage(std::string_view body, const MessageType& type);
    static std::string PbSerialize2Bytes(AnyMessage message);
    /// The message's encoding, until the next message is written.
    static std::string_view GetMemoryStream(const AnyMessage& message);
    /// Gives back the memory that the longest message took.
    static void ClearPBWriterCache();
};

}  // namespace Quillory
