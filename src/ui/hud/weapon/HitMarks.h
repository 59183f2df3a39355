#pragma once

#include <vector>

#include "engine/animation/Animation.h"
#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

/// A hit mark: a symbol that appears briefly on the crosshair when a shot hits.
class Attack final : public Component {
public:
    std::vector<Ref<Animation>> AttackAniamtions;

    FIELDS(Attack, AttackAniamtions)

    void PlayAnimation();
};

/// Base class for crosshairs. Briefly shows a mark when a shot hits.
class HitMarks : public Component {
public:
    /// Path of the object template for hit marks. Empty if this crosshair has none.
    std::string m_AttackPath;
    /// How long a hit mark is visible, in seconds of real time.
    float m_AttackDuration = 0;

    FIELDS(HitMarks, m_AttackPath, m_AttackDuration)

    /// Shows a hit mark. Simultaneous hits share one mark.
    void PlayHit();
    /// Removes the oldest hit mark if its time is up. Must be called every frame.
    void UpdateHit();

protected:
    struct Mark {
        double time;
        PooledUIObject object;
    };

    /// The visible marks, oldest first.
    std::vector<Mark> attacks;
};

}  // namespace Quillory
