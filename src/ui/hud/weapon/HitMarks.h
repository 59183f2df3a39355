#pragma once

#include <vector>

#include "engine/animation/Animation.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// On the template of a hit mark.
class Attack final : public Component {
public:
    std::vector<Ref<Animation>> AttackAniamtions;

    FIELDS(Attack, AttackAniamtions)

    void PlayAnimation();
};

/// Base of the cross-hairs: the marks that flash beside its object when a shot hits.
class HitMarks : public Component {
public:
    /// The marks' template; empty for none.
    std::string m_AttackPath;
    /// Seconds of real time.
    float m_AttackDuration = 0;

    FIELDS(HitMarks, m_AttackPath, m_AttackDuration)

    /// Hits of one instant share a mark.
    void PlayHit();
    /// One mark at most goes in a call.
    void UpdateHit();

protected:
    struct Mark {
        double time;
        HudPiece object;
    };

    /// The oldest first.
    std::vector<Mark> attacks;
};

}  // namespace Quillory
