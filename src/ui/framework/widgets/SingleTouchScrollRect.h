#pragma once

#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// A scroll view that follows one finger.
class SingleTouchScrollRect : public ScrollRect {
public:
    bool isOnDrag() const { return IsDragging(); }
};

}  // namespace Quillory
