#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;

/// Interface for components that can reject pointer hits on the graphics on their object and below it. Only applies
/// while the component is enabled.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

}  // namespace Quillory
