#pragma once

#include <memory>
#include <vector>

#include "engine/base/LifeHandle.h"
#include "protocol/messages/Enums.h"

namespace Quillory {
class AnyMessage;
struct MessageType;
}  // namespace Quillory

namespace Quillory::LocalServer {

/// Handles one type of message that the client sends to the local server.
class ISNotifyEvent : public Tracked {
public:
    virtual ~ISNotifyEvent() = default;

    virtual int32_t MsgID() const = 0;
    virtual const MessageType& MsgType() const = 0;
    virtual void MsgHandle(PbProtocol::EServiceType service, const AnyMessage& message) = 0;
};

/// Handles all requests to one service.
class ISGameCoreModule {
public:
    virtual ~ISGameCoreModule() = default;

    virtual bool Init() = 0;
    virtual void Terminate() = 0;
};

/// A module that consists of message handlers.
class ServerNotifyHandle : public ISGameCoreModule {
public:
    void Terminate() override { UnRegistNetEvent(); }

protected:
    template <class Handler>
    void RegistNotifyEvent() {
        notifyEvents.push_back(std::make_unique<Handler>());
    }
    void RegistNetEvent();
    void UnRegistNetEvent();

private:
    std::vector<std::unique_ptr<ISNotifyEvent>> notifyEvents;
};

/// Lets the player enter the battle, as the lobby service would.
class LobbyModule final : public ServerNotifyHandle {
public:
    bool Init() override;
};

/// Handles login, entering the room, pings, actions and damage.
class GameServerModule final : public ServerNotifyHandle {
public:
    bool Init() override;
};

}  // namespace Quillory::LocalServer
