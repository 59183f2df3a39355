#pragma once

#include <cstdint>

#include "engine/base/Runtime.h"

namespace Quillory {

/// The layers that the battle names and the masks made of them; bit n of a mask stands for layer n. All 0 until
/// `InitConstants`.
struct GameLayers {
    int32_t _groundLayer = 0, _groundNoFlareLayer = 0, _decorateLayer = 0;
    int32_t PoolItemLayer_ = 0, SceneItemLayer_ = 0;
    int32_t _player_NoCollision = 0, _player_Collision = 0, _player_XRay = 0, _player_XRay_Friend = 0;
    int32_t _player_layer = 0, _player_outline_friend_layer = 0, _player_outline_enemy_layer = 0;
    int32_t _sceneCheck_ColliderLayer = 0;

    uint32_t _groundMask = 0, _groundNoFlareMask = 0;
    uint32_t _player_NoCollisionMask = 0, _player_CollisionMask = 0, _player_XRayMask = 0;
    /// The layers of actors that can be shot.
    uint32_t _shoot_PlayerMask = 0;
    /// The layers of what one can stand on.
    uint32_t _obstacleMask = 0;
    /// The layers of what stops a step.
    uint32_t _barrierMask = 0;
    /// The layers of what stops a thrown thing.
    uint32_t _parabolaObstaclesMask = 0;
    uint32_t _sceneFallingBoxMask = 0;
};

inline const GameLayers& BattleLayers() {
    return Runtime::State<GameLayers>();
}

/// Once at the start, ahead of every battle: the layers by their names, and the HUD's canvas fitted to the screen from
/// then on.
void InitConstants();

}  // namespace Quillory
