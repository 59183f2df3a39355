#pragma once

#include "battle/effects/EffectLevelManager.h"

namespace Quillory {

struct RaycastHit;

/// Shows an effect at a position. The effect stays until the node removes it. Returns an empty handle if the effect
/// isn't shown, for example because of the quality settings.
EffectHandle SpawnEffect(const std::string& path, const GameEntity& owner, const Vector3& position,
                         const EffectInk& ink = {});

/// Position, rotation (in Euler angles) and scale of an object, relative to the bone that it is attached to.
struct BonePose {
    Vector3 position, rotation, scale = Vector3::One();
};

/// Shows an effect that is attached to a bone. The effect stays until the node removes it. Returns an empty handle if
/// the effect isn't shown.
EffectHandle AttachEffect(const std::string& path, const GameEntity& owner, Transform& bone, const BonePose& pose,
                          const EffectInk& ink = {});
/// Removes the effect with this path from the bone, even if another node has attached it.
void RemoveAttachedEffect(const std::string& path, const Transform& bone);

/// Scales an effect. A zero scale stands for the normal size.
void ScaleEffect(Transform& effect, const Vector3& scale);

/// Returns the rotation from level ground to the ground that a ray has hit. Flat effects need it on slopes, which would
/// otherwise hide one half of them. Without a hit, returns no rotation.
Quaternion SlopeOf(const RaycastHit& ground);

/// Removes the effect, and the ink that it has painted on the ground.
void ReleaseEffect(EffectHandle& effect);

/// Value of `maxDistance` for sounds that can be heard from everywhere.
inline constexpr float kAnyDistance = 0;

/// Plays a 3D sound, at full volume up to a distance of 5 metres. The clip's table row can set different distances. Set
/// `byOtherPlayer` for sounds caused by other players: these belong to a group of their own. Returns the sound's tag,
/// or 0 if it isn't played.
uint32_t PlayNodeSound(int32_t clipId, const Vector3& position, bool byOtherPlayer, float maxDistance = kAnyDistance,
                       bool loop = false);
/// Plays a 2D sound. Returns its tag, or 0 if it isn't played.
uint32_t PlayNodeSound2D(int32_t clipId, bool single, bool loop = false);

}  // namespace Quillory
