#pragma once

#include <map>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

// Bullet pools, one for each row of BulletInfos. They are filled while the battle loads, so that firing a shot doesn't
// create any objects. Pooled bullets have a `DisabledComponent`.

/// Creates and fills a pool for each bullet in `bulletList`, unless it already has one. The map's keys are IDs in the
/// table BulletInfos; its values aren't used.
void InitBulletPool(const std::map<int32_t, int32_t>& bulletList);
/// Deletes the pools at the end of a battle. Call this after the entities were destroyed.
void ClearBulletPool();

/// Returns a bullet, from the pool if possible. The caller sets its position and direction. Null if its model is
/// missing.
GameEntity* CreateButtle(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source);

struct BulletShot {
    Vector3 shootPos;
    int32_t damageType = 0;
    /// Number of the bullet in its volley, from 1. Only the first one has a muzzle flash.
    int32_t indexNum = 0;
    float powerRatio = 0;
    int32_t realSerialNum = 0;
    bool isSkill = false;
};
/// Fires a bullet at the middle of an entity.
GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, GameEntity& dest,
                         const BulletShot& shot);
/// Fires a bullet at a point. `target` is the entity at that point, if any.
GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, const Vector3& dest,
                         const BulletShot& shot, GameEntity* target = nullptr);
void PlayBulletFireGfx(int32_t indexNum, const PbProtocol::BulletInfosData& bulletInfo, GameEntity& bullet,
                       const Vector3& shootPos, const Vector3& forward);

/// Returns a bullet to its pool, unless it is already in there. Destroys entities without a pool.
void ReleaseButtle(GameEntity* bullet);

/// Creates a bullet for a skill. It flies along a curve and isn't pooled. Returns null if its model is missing.
GameEntity* CreateSkillButtle(const PbProtocol::BulletInfosData& bulletInfo);

}  // namespace Quillory
