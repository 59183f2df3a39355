#pragma once

#include "engine/animation/Animation.h"

namespace Quillory {

/// On the root of a visual effect: starts and stops everything that plays in it.
class EffectCtrl final : public Component {
public:
    /// Seconds until the effect ends itself; 0 when its owner ends it.
    float lifetime = 0;
    std::vector<Ref<Animation>> animations;

    FIELDS(EffectCtrl, lifetime, animations)

    /// Does nothing while the effect plays. An empty path leaves the one it has.
    void Init(const std::string& path, bool addUpdate);
    void Pause();

    /// The asset path under which the effect is pooled.
    const std::string& Path() const { return mPath; }

private:
    std::string mPath;
    bool mStarted = false;
};

}  // namespace Quillory
