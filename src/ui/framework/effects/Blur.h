#pragma once

#include "engine/ui/CanvasGroup.h"

namespace Quillory {

/// A blurred snapshot of the scene behind a window.
class Blur final : public Component {
public:
    /// Faded while the snapshot is taken.
    Ref<CanvasGroup> canvasGroup;
};

}  // namespace Quillory
