#pragma once

#include <cstdint>

#include "engine/base/Runtime.h"

namespace Quillory {

/// Layers used by the battle code, and layer masks, in which bit n stands for layer n. All values are 0 until
/// `InitConstants` has been called.
struct GameLayers {
    int32_t _groundLayer = 0, _groundNoFlareLayer = 0, _decorateLayer = 0;
    int32_t PoolItemLayer_ = 0, SceneItemLayer_ = 0;
    int32_t _player_NoCollision = 0, _player_Collision = 0, _player_XRay = 0, _player_XRay_Friend = 0;
    int32_t _player_layer = 0, _player_outline_friend_layer = 0, _player_outline_enemy_layer = 0;
    int32_t _sceneCheck_ColliderLayer = 0;

    uint32_t _groundMask = 0, _groundNoFlareMask = 0;
    uint32_t _player_NoCollisionMask = 0, _player_CollisionMask = 0, _player_XRayMask = 0;
    /// Layers of actors that can be shot.
    uint32_t _shoot_PlayerMask = 0;
    /// Layers of objects that actors can stand on.
    uint32_t _obstacleMask = 0;
    /// Layers of objects that block walking actors.
    uint32_t _barrierMask = 0;
    /// Layers of objects that stop thrown items.
    uint32_t _parabolaObstaclesMask = 0;
    uint32_t _sceneFallingBoxMask = 0;
};

inline const GameLayers& BattleLayers() {
    return Runtime::State<GameLayers>();
}

/// Call this once at start-up. Looks up the layers by name. Also adapts the HUD's reference resolution to the screen,
/// now and whenever the screen size changes.
void InitConstants();

}  // namespace Quillory
