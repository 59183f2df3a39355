#pragma once

#include <map>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;

// The bullets of a battle. Each row has a pool of parked entities, filled while the battle loads, so that a shot makes
// nothing new. A parked bullet carries a `DisabledComponent`.

/// Fills the pools of these rows, by their ids, as far as there are none yet.
void InitBulletPool(const std::map<int32_t, int32_t>& bulletList);
/// Drops the pools at the end of a battle, after its entities.
void ClearBulletPool();

/// Takes a bullet of the row for its new owner, still without a direction; none when its model is missing.
GameEntity* CreateButtle(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source);

/// What a shot tells its bullet.
struct BulletShot {
    Vector3 shootPos;
    int32_t damageType = 0;
    /// The bullet's place in the volley, from 1; the first one flashes.
    int32_t indexNum = 0;
    float powerRatio = 0;
    int32_t realSerialNum = 0;
    bool isSkill = false;
};
/// Fires a bullet at the middle of an entity.
GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, GameEntity& dest,
                         const BulletShot& shot);
/// Fires a bullet at a point, which may belong to a target.
GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, const Vector3& dest,
                         const BulletShot& shot, GameEntity* target = nullptr);
void PlayBulletFireGfx(int32_t indexNum, const PbProtocol::BulletInfosData& bulletInfo, GameEntity& bullet,
                       const Vector3& shootPos, const Vector3& forward);

/// Parks a spent bullet. One that is parked already stays as it is; what is no pooled bullet is destroyed.
void ReleaseButtle(GameEntity* bullet);

/// Makes a skill's bullet, which flies along a curve and is not pooled; none when its model is missing.
GameEntity* CreateSkillButtle(const PbProtocol::BulletInfosData& bulletInfo);

}  // namespace Quillory
