#pragma once

#include "battle/effects/EffectLevelManager.h"

namespace Quillory {

/// How an effect paints and is coloured; by default not at all.
struct EffectInk {
    int32_t channel = -1;
    bool changeColor = false;
    float scale = 1;
};

// Effects that stay until their node removes them. Each is empty where the effect is not shown.

EffectHandle HoldEffect(const std::string& path, const GameEntity& owner, const Vector3& position,
                        const EffectInk& ink = {});

/// Where a thing hangs below a bone; the rotation is in Euler angles.
struct BonePose {
    Vector3 position, rotation, scale = Vector3::One();
};

EffectHandle HangEffect(const std::string& path, const GameEntity& owner, Transform& bone, const BonePose& pose,
                        const EffectInk& ink = {});
/// Takes off an effect that hangs below the bone under the name of its path, whoever holds it.
void RemoveHungEffect(const std::string& path, const Transform& bone);

/// Ends the effect's painting and gives it back.
void ReleaseEffect(EffectHandle& effect);

/// Plays a sound at a place, heard in full within 5 metres. `other` is for what other players make. Gives its tag.
uint32_t PlayNodeSound(int32_t clipId, const Vector3& position, bool other, float maxDistance = 0, bool loop = false);
/// Plays a sound that is heard alike everywhere. Gives its tag.
uint32_t PlayNodeVoice(int32_t clipId, bool single, bool loop = false);

}  // namespace Quillory
