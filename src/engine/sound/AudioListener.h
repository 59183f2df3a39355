#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The player's ears. Sounds in space are heard from the position of the listener's object.
class AudioListener final : public Component {
public:
    /// Returns the listener that was enabled last. If none is enabled, returns null, and distances don't affect the
    /// volume.
    static AudioListener* Current();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
