#pragma once

#include "battle/GameCoreUtil.h"
#include "battle/game/FightGame.h"

namespace Quillory {

/// The entity that carries what belongs to the battle as a whole. Throws before there is a battle owner.
inline GameEntity& SceneEntity() {
    return need(GameCoreUtil::GetFightGame(), "battle owner").world().GetSingleEntity();
}

/// One of its components: `OfScene<SceneTimeComponent>()`.
template <class Class>
Class& OfScene() {
    return need(static_cast<Class*>(SceneEntity().GetComponent(IndexOf<Class>)), "component of the scene");
}

/// The entity of an index that the server names; none when there is none.
inline GameEntity* FindActor(int64_t index) {
    const FightGame* battle = GameCoreUtil::GetFightGame();
    return battle ? battle->world().FindEntity(static_cast<uint64_t>(index)) : nullptr;
}

}  // namespace Quillory
