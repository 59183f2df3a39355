#include "engine/shapes/ShapeDrawer.h"

#include "engine/base/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/shapes/ShapePass.h"

namespace Quillory {

namespace {

struct ShapeDebugging {
    bool once = false;
};

}  // namespace

bool& ShapeDrawer::DebugOnce() {
    return Runtime::State<ShapeDebugging>().once;
}

void ShapeDrawer::Register(Camera* camera) {
    if (mCamera || !camera) return;
    mCamera = camera;
    ShapePass::Of(*camera).mDrawers.Add(this);
}

void ShapeDrawer::Unregister() {
    if (mCamera) ShapePass::Of(*mCamera).mDrawers.Remove(Ref<ShapeDrawer>(this));
    mCamera = nullptr;
}

}  // namespace Quillory
