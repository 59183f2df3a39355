#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// What scripts and the game's flow ask of the network. Services and protocols are those of `EServiceType` and
/// `EProtocolType`.
namespace Quillory {

void ConnectServer(int serviceType, const std::string& url, int port, int protoType);
void DisConnect(int tServiceType);
/// Sends a message whose body the scripts have encoded themselves.
void SendData(int msgId, std::string_view data, int serverType);
void SendEnterSceneReq(int64_t roomID);
/// Routes the battle service to the server inside the process, or back.
void TurnServer(bool isGameServer);

}  // namespace Quillory
