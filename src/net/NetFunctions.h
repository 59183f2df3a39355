#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Network functions for scripts and other modules. They identify services by `EServiceType`, and protocols by
/// `EProtocolType`.
namespace Quillory {

void ConnectServer(int serviceType, const std::string& url, int port, int protoType);
void DisConnect(int tServiceType);
/// Sends a message whose body is already encoded.
void SendData(int msgId, std::string_view data, int serverType);
void SendEnterSceneReq(int64_t roomID);
/// Sets whether battle messages go to the server in this process instead of the network.
void TurnServer(bool isGameServer);

}  // namespace Quillory
