#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

class Camera;

/// Base of components that draw shapes for one camera, just before each of its pictures.
class ShapeDrawer : public Component {
public:
    /// Set by a developer's command: the drawers of the next picture may log what they draw. That picture clears it.
    static bool& DebugOnce();

    /// Nothing while it is registered already.
    void Register(Camera* camera);
    void Unregister();

    /// Opens a `ShapeCommand` and draws. Not called while the component is switched off or its object is.
    virtual void DrawShapes(Camera& camera) = 0;

    /// Whether it is left out when the camera does not see the layer of its object.
    bool useCullingMasks = false;

    FIELDS(ShapeDrawer, useCullingMasks)

private:
    Ref<Camera> mCamera;
};

}  // namespace Quillory
