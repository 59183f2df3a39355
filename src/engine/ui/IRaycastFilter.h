#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;

/// While enabled, can reject pointer hits on the graphics of its object and on everything below it.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

}  // namespace Quillory
