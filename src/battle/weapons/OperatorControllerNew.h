#pragma once

#include "core/managers/Singleton.h"
#include "ecs/world/GameEntity.h"
#include "engine/base/NotBuiltYet.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// How the player's drags turn the view, and how the aim is helped.
class OperatorControllerNew : public Singleton<OperatorControllerNew> {
public:
    /// In pixels of a screen 1080 high; 0 while no skill aims for him.
    float autoAimDistance = 0;
    /// Drags turn the view only in mode 1, and from this length on.
    int32_t mode = 1;
    float _RotInitLen = 0.1f;

    /// Turns his facing by a drag, and gives the change of its angles.
    Vector3 ProcessViewInput(GameEntity&, Vector2) {
        NotBuiltYet("OperatorControllerNew::ProcessViewInput");
        return {};
    }
    void ReadSensitiveSwitch() {}
};

}  // namespace Quillory
