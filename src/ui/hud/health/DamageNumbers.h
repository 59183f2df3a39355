#pragma once

#include <map>
#include <vector>

#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

class FloatingNumber;
class GameEntity;

/// Creates the floating damage numbers, and keeps them until they have faded out.
class DamageNumbers : public Tracked {
public:
    ~DamageNumbers() { Clear(); }

    /// Shows the damage of one of the player's hits, at a random offset from `root`.
    void DamageTips(Transform* root, int32_t damage, bool head);
    /// The same for the monster mode. `level` is the damage level, which determines the colour.
    void DamageTipsPVE(Transform* root, int32_t damage, int32_t level);
    /// Shows the damage in the scene, above the actor hit by the player. `level` is the damage level, which determines
    /// the colour.
    void ShowOver(GameEntity& target, int32_t damage, int32_t level);
    void Clear();

private:
    static constexpr float damageOffsetLeft = 50, damageOffsetRight = 50, damageOffsetBottom = 50;
    /// If several damage numbers appear in the same frame, they are scattered more widely: each one increases the range
    /// of the random offsets by this value.
    static constexpr float damageScatterOffset = 10;
    static constexpr size_t kMaxCachedTexts = 2048;

    Vector3 NextOffset();
    /// Takes a damage number from its pool. Returns null if the object template or its component is missing.
    template <class Number>
    Number* TakeFromPool(const char* path, Transform* parent, const Vector3& position);
    void ReturnToPool(FloatingNumber& number);
    const std::string& SpritesOf(int32_t damage, int32_t level);

    std::vector<PooledUIObject> mLive;
    uint64_t _damageFrameCount = 0;
    float _damageFrameOffset = 0;
    std::map<std::pair<int32_t, int32_t>, std::string> damageTextCache;
};

}  // namespace Quillory
