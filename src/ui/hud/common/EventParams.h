#pragma once

#include "core/events/EventRecord.h"

namespace Quillory {

/// Makes a handler of presses from a method that does not ask what was pressed.
template <auto Method, class Owner>
OwnedDelegate<void(SceneObject&)> Pressed(Owner* owner) {
    return {owner, [owner](SceneObject&) { (owner->*Method)(); }};
}

}  // namespace Quillory
