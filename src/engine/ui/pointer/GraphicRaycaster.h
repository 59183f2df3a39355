#pragma once

#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

/// Add this component to a canvas to make its graphics respond to the pointer. A nested canvas needs its own raycaster.
class GraphicRaycaster final : public UIBehaviour {
public:
    /// Adds the graphics at a pixel, topmost first, until `hits` has `maxHits` entries.
    static void Cast(Vector2 pixel, std::vector<PointerHit>& hits, size_t maxHits);

protected:
    void OnEnable() override { PointerInput::Start(); }
};

}  // namespace Quillory
