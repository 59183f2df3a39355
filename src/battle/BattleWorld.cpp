#include "battle/BattleWorld.h"

#include "battle/FightGame.h"
#include "battle/GameCoreUtil.h"

namespace Quillory::GameCoreUtil {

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

bool HasLocalPlayerId(const GameEntity& entity) {
    FightGame* battle = GetFightGame();
    // 0 is the id of everybody who is no player.
    return battle && entity.Id() != 0 && entity.Id() == battle->localPlayerId;
}

GameEntity* FindLocalPlayer(int64_t index) {
    GameEntity* entity = FindEntity(index);
    return entity && HasLocalPlayerId(*entity) ? entity : nullptr;
}

}  // namespace Quillory::GameCoreUtil
