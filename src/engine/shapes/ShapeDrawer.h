#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

class Camera;

/// Base class for components that draw shapes for a camera. `DrawShapes` is called each time the camera renders.
class ShapeDrawer : public Component {
public:
    /// Set by a developer command to make drawers log what they draw in the next frame. Reset after that frame.
    static bool& DebugOnce();

    /// Makes the camera call `DrawShapes` in each frame. Does nothing if the drawer is already registered.
    void Register(Camera* camera);
    void Unregister();

    /// Override this to draw shapes with a `ShapeCommand`. Only called while the component and its object are active.
    virtual void DrawShapes(Camera& camera) = 0;

    /// Whether to skip this drawer if the camera doesn't see the layer of its object.
    bool useCullingMasks = false;

    FIELDS(ShapeDrawer, useCullingMasks)

private:
    Ref<Camera> mCamera;
};

}  // namespace Quillory
