#pragma once

#include <vector>

#include "engine/animation/Animation.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// The animations of a hit mark. Attached to the mark's template.
class Attack final : public Component {
public:
    std::vector<Ref<Animation>> AttackAniamtions;

    FIELDS(Attack, AttackAniamtions)

    void PlayAnimation();
};

/// Base class for crosshairs. Flashes a mark when a shot hits.
class HitMarks : public Component {
public:
    /// Path of the mark's template. Empty if there are no marks.
    std::string m_AttackPath;
    /// How long a mark is visible, in seconds of real time.
    float m_AttackDuration = 0;

    FIELDS(HitMarks, m_AttackPath, m_AttackDuration)

    /// Shows a mark. Simultaneous hits share one.
    void PlayHit();
    /// Removes the oldest mark if its time is over. Call this every frame.
    void UpdateHit();

protected:
    struct Mark {
        double time;
        HudPiece object;
    };

    /// The visible marks, oldest first.
    std::vector<Mark> attacks;
};

}  // namespace Quillory
