#pragma once

#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

/// Lets the pointer hit the graphics of the canvas on its object. A nested canvas needs one of its own.
class GraphicRaycaster final : public UIBehaviour {
public:
    /// Adds at most `most` hits, the topmost first.
    static void Cast(Vector2 pixel, std::vector<PointerHit>& hits, size_t most);

protected:
    void OnEnable() override { PointerInput::Start(); }
};

}  // namespace Quillory
