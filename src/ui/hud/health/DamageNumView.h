#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Base of the views to which a `BloodController` can be bound.
class DamageNumView : public Component, public IUIView {
public:
    /// Around which the player's own numbers appear.
    Ref<Transform> DamageNumRoot;

    FIELDS(DamageNumView, DamageNumRoot)
};

}  // namespace Quillory
