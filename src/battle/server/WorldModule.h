#pragma once

#include "ecs/framework/IdComponent.h"
#include "ecs/framework/Module.h"
#include "engine/base/Ref.h"

/// The battle server inside the game, which plays the battle service's part in the tutorial. Its world shares names,
/// but no code, with the client's.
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
using PlaceOf = std::integral_constant<int, static_cast<int>(Member)>;

}  // namespace Quillory::LocalServer

namespace Quillory {

template <>
struct ComponentIndex<LocalServer::SceneDataComponent>
    : LocalServer::PlaceOf<LocalServer::GameComponents::Quillory_ECS_GameServer_SceneDataComponent> {};
template <>
struct ComponentIndex<LocalServer::ActorDataComponent>
    : LocalServer::PlaceOf<LocalServer::GameComponents::Quillory_ECS_GameServer_ActorDataComponent> {};
template <>
struct ComponentIndex<LocalServer::ActorBaseDataComponent>
    : LocalServer::PlaceOf<LocalServer::GameComponents::Quillory_ECS_GameServer_ActorBaseDataComponent> {};
template <>
inline constexpr bool SystemListed<LocalServer::AutoSystem> = true;

}  // namespace Quillory

namespace Quillory::LocalServer {

/// An actor, who has both components, or the one entity with the scene's data.
class ServerEntity final : public Entity {
public:
    ActorDataComponent* actorDataComponent() const;
    ActorBaseDataComponent* actorBaseDataComponent() const;
};

/// The client's handlers run inside every send and may clear the world: what is needed after one is held like this.
using ActorRef = Ref<ServerEntity>;

struct WorldConfig : Config {
    WorldConfig();
};

using WorldContext = Context<ServerEntity>;

class WorldModule final : public Module<ServerEntity, WorldContext, WorldConfig> {
public:
    SceneDataComponent& Scene();
    /// The actor of that index; none for one that is no actor's.
    ServerEntity* FindActor(int32_t index) const;
    /// Removes the actor, with his battle record.
    void RemoveActor(ServerEntity& actor);
};

}  // namespace Quillory::LocalServer
