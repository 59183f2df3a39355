#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// The ears: sounds in space are heard from its object.
class AudioListener final : public Component {
public:
    /// Of those that are enabled, the one that was enabled last. Without one, every sound is heard as if near.
    static AudioListener* Current();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
