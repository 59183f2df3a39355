#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The player's ears: 3D sounds are heard from the position of this component's object.
class AudioListener final : public Component {
public:
    /// Returns the listener that was enabled last. If there is none, returns null, and distance doesn't affect the
    /// volume.
    static AudioListener* Current();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
