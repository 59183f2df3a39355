#pragma once

#include "battle/NotifyEvents.h"

namespace Quillory {

class GameEntity;

/// The server has had to put the local player back. That is only logged, with what he held and did.
class SceneResetActorNotifyEvent final : public NotifyEvent<SceneResetActorNotifyEvent> {
public:
    /// These two do what applying the notice would take: set his speed, and his place as it is sent.
    static void handleProperty(const GameEntity& entity, const PbProtocol::ActorPropertyData& property);
    static void handlePosition(const GameEntity& entity, const PbProtocol::ActorPositionData& place);

private:
    void Handle(const Message* message) override;
};

}  // namespace Quillory
