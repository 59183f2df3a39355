#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Wraps a method without parameters as a press handler.
template <auto Method, class Owner>
OwnedDelegate<void(SceneObject&)> PressHandler(Owner* owner) {
    return {owner, [owner](SceneObject&) { (owner->*Method)(); }};
}

}  // namespace Quillory
