/*
 * Creates the TCP or UDP socket for a protocol type and passes the event handler on to it. Other
 * types result in null.
 */
#include "net/sockets/TcpSocket.h"
#include "net/sockets/UdpSocket.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

std::unique_ptr<ISocket> SocketFactory::Make(int protocolType, ISocket::EventHandler handler) {
    if (protocolType == PbProtocol::EProtocolType_Tcp) return std::make_unique<TcpSocket>(std::move(handler));
    if (protocolType == PbProtocol::EProtocolType_Udp) return std::make_unique<UdpSocket>(std::move(handler));
    return nullptr;
}

}  // namespace Quillory
