#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

class Camera;

/// Interface for components that can reject pointer hits on their object and its descendants. Only has an effect while
/// the component is enabled.
class IRaycastFilter {
public:
    virtual bool IsRaycastLocationValid(Vector2 pixel, const Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

}  // namespace Quillory
