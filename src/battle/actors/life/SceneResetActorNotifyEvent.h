#pragma once

#include "battle/NotifyEvents.h"

namespace Quillory {

class GameEntity;

/// Handles the notification that the server has reset the local player. Only logs it as an error, together with the
/// player's weapon and current action. The position and speed in the message are ignored.
class SceneResetActorNotifyEvent final : public NotifyEvent<SceneResetActorNotifyEvent> {
public:
    /// Sets the actor's speed to the value in the message. Currently unused.
    static void handleProperty(const GameEntity& entity, const PbProtocol::ActorPropertyData& property);
    /// Moves the actor to the position in the message. Currently unused.
    static void handlePosition(const GameEntity& entity, const PbProtocol::ActorPositionData& posData);

private:
    void Handle(const Message* message) override;
};

}  // namespace Quillory
