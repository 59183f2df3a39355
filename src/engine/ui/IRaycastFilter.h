#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;

/// Can refuse hits on the graphics of its object and of all below it, while it is enabled.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

}  // namespace Quillory
