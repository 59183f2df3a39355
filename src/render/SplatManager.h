#pragma once

#include "engine/base/NotBuiltYet.h"
#include "engine/base/Runtime.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// The ink on the floor of a scene.
class SplatManager final : public Component {
public:
    /// The meshes of the background, which the lowest quality does without.
    Ref<Transform> SceneBG;

    /// Nobody in the room can paint.
    static bool& ForceDisable() { return Runtime::State<Switch>().off; }

    /// Lets the combined meshes of the scene show the ink.
    void UpdateSplatMat() { NotBuiltYet("SplatManager::UpdateSplatMat"); }

private:
    struct Switch {
        bool off = false;
    };
};

}  // namespace Quillory
