#pragma once

#include "ecs/framework/IdComponent.h"
#include "ecs/framework/Module.h"
#include "engine/base/Ref.h"

/// The local server: a simple battle server inside the game, which replaces the real one in the tutorial. Some classes
/// have the same names as the client's, but share no code with them.
namespace Quillory::LocalServer {

class SceneDataComponent;
class ActorDataComponent;
class ActorBaseDataComponent;
class AutoSystem;

enum class GameComponents {
    Quillory_ECS_IdComponent,
    Quillory_ECS_GameServer_SceneDataComponent,
    Quillory_ECS_GameServer_ActorDataComponent,
    Quillory_ECS_GameServer_ActorBaseDataComponent,
};

template <GameComponents Member>
using IndexConstant = std::integral_constant<int, static_cast<int>(Member)>;

}  // namespace Quillory::LocalServer

namespace Quillory {

template <>
struct ComponentIndex<LocalServer::SceneDataComponent>
    : LocalServer::IndexConstant<LocalServer::GameComponents::Quillory_ECS_GameServer_SceneDataComponent> {};
template <>
struct ComponentIndex<LocalServer::ActorDataComponent>
    : LocalServer::IndexConstant<LocalServer::GameComponents::Quillory_ECS_GameServer_ActorDataComponent> {};
template <>
struct ComponentIndex<LocalServer::ActorBaseDataComponent>
    : LocalServer::IndexConstant<LocalServer::GameComponents::Quillory_ECS_GameServer_ActorBaseDataComponent> {};
template <>
inline constexpr bool SystemListed<LocalServer::AutoSystem> = true;

}  // namespace Quillory

namespace Quillory::LocalServer {

/// An entity of the local server. Actors have both of the components below. The only other entity contains the scene's
/// data.
class ServerEntity final : public Entity {
public:
    ActorDataComponent* actorDataComponent() const;
    ActorBaseDataComponent* actorBaseDataComponent() const;
};

/// Use this for actors that are needed after sending a message to the client. The client handles the message
/// immediately, and may clear the world, which destroys the actors.
using ActorRef = Ref<ServerEntity>;

struct WorldConfig : Config {
    WorldConfig();
};

using WorldContext = Context<ServerEntity>;

class WorldModule final : public Module<ServerEntity, WorldContext, WorldConfig> {
public:
    SceneDataComponent& Scene();
    /// Returns the actor with this index, or null. Ignores other entities.
    ServerEntity* FindActor(int32_t index) const;
    /// Removes the actor and its battle statistics.
    void RemoveActor(ServerEntity& actor);
};

}  // namespace Quillory::LocalServer
