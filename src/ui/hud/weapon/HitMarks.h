#pragma once

#include <vector>

#include "engine/animation/Animation.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// The animations of a hit mark, on its template.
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
    /// How long a mark stays, in seconds of real time.
    float m_AttackDuration = 0;

    FIELDS(HitMarks, m_AttackPath, m_AttackDuration)

    /// Shows a mark; hits of one instant share it.
    void PlayHit();
    /// Takes away a mark whose time is over, one at most in a call.
    void UpdateHit();

protected:
    struct Mark {
        double time;
        HudPiece object;
    };

    /// The marks that are shown, the oldest first.
    std::vector<Mark> attacks;
};

}  // namespace Quillory
