#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// A scroll view that only the mouse and the first finger can drag.
class SingleTouchScrollRect : public ScrollRect {
public:
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;

    bool isOnDrag = false;
};

}  // namespace Quillory
