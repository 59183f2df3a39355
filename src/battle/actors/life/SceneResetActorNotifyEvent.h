#pragma once

#include "battle/NotifyEvents.h"

namespace Quillory {

class GameEntity;

/// Handles the notification that the server has reset the local player. Only logs it, together with the player's weapon
/// and current action.
class SceneResetActorNotifyEvent final : public NotifyEvent<SceneResetActorNotifyEvent> {
public:
    /// Applies an actor's speed from such a message. Currently unused.
    static void handleProperty(const GameEntity& entity, const PbProtocol::ActorPropertyData& property);
    /// Applies an actor's position from such a message. Currently unused.
    static void handlePosition(const GameEntity& entity, const PbProtocol::ActorPositionData& place);

private:
    void Handle(const Message* message) override;
};

}  // namespace Quillory
