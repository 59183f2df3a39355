#pragma once

#include "core/managers/Singleton.h"

namespace Quillory {

/// How the player's drags turn the view, and how the aim is helped.
class OperatorControllerNew : public Singleton<OperatorControllerNew> {
public:
    /// In pixels of a screen 1080 high; 0 while no skill aims for him.
    float autoAimDistance = 0;
};

}  // namespace Quillory
