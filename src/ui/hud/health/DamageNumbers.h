#pragma once

#include <map>
#include <vector>

#include "ui/hud/common/HudPiece.h"

namespace Quillory {

class FloatingNumber;
class GameEntity;

/// Places the floating numbers, and holds them until they have faded.
class DamageNumbers : public Tracked {
public:
    ~DamageNumbers() { Clear(); }

    /// Shows the number of the player's own hit, scattered around the root.
    void DamageTips(Transform* root, int32_t damage, bool head);
    void DamageTipsPVE(Transform* root, int32_t damage, int32_t level);
    /// Shows the number in the scene, over whom the player has hit.
    void ShowOver(GameEntity& target, int32_t damage, int32_t level);
    void Clear();

private:
    static constexpr float damageOffsetLeft = 50, damageOffsetRight = 50, damageOffsetBottom = 50;
    /// How much wider each further number of a frame scatters.
    static constexpr float damageScatterOffset = 10;
    static constexpr size_t kMostCachedTexts = 2048;

    Vector3 NextOffset();
    /// Takes a number out of its pool; none when the template or its component is missing.
    template <class Number>
    Number* Take(const char* path, Transform* parent, const Vector3& place);
    void GiveBack(FloatingNumber& number);
    const std::string& SpritesOf(int32_t damage, int32_t level);

    std::vector<HudPiece> mLive;
    uint64_t _damageFrameCount = 0;
    float _damageFrameOffset = 0;
    std::map<std::pair<int32_t, int32_t>, std::string> damageTextCache;
};

}  // namespace Quillory
