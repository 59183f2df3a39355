#include "battle/BattleWorld.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"

namespace Quillory {

GameEntity* FindEntity(int64_t index) {
    FightGame* battle = GetFightGame();
    return battle ? battle->world().FindEntity(static_cast<uint64_t>(index)) : nullptr;
}

GameEntity* LocalPlayer() {
    FightGame* battle = GetFightGame();
    return battle ? battle->localPlayer.Get() : nullptr;
}

GameEntity* SceneEntity() {
    FightGame* battle = GetFightGame();
    return battle ? &battle->world().GetSingleEntity() : nullptr;
}

bool IsLocalPlayer(const GameEntity* entity) {
    return entity && entity == LocalPlayer();
}

bool IsLocalPlayerIndex(int64_t index) {
    const GameEntity* player = LocalPlayer();
    return player && static_cast<int64_t>(player->Index()) == index;
}

bool HasLocalPlayerId(const GameEntity& entity) {
    FightGame* battle = GetFightGame();
    // Entities that aren't players have the ID 0.
    return battle && entity.Id() != 0 && entity.Id() == battle->localPlayerId;
}

GameEntity* FindLocalPlayer(int64_t index) {
    GameEntity* entity = FindEntity(index);
    return entity && HasLocalPlayerId(*entity) ? entity : nullptr;
}

}  // namespace Quillory
