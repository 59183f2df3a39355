#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Base class for views that a `BloodController` can manage.
class DamageNumView : public Component, public IUIView {
public:
    /// Damage numbers for the player's hits appear around this transform.
    Ref<Transform> DamageNumRoot;

    FIELDS(DamageNumView, DamageNumRoot)
};

/// Base class for views that also show the player's own health.
class BloodView : public DamageNumView {
public:
    /// The health bar and the shield bar, which both have dividing lines.
    Ref<Image> PlayerHpBarImage, Img_Shield;
    /// The red edge of the screen at low health.
    Ref<SceneObject> Blood;
    /// Indices in `BloodAnim`. The first two animations play when health becomes low, the third when it has recovered.
    enum BloodAnimation { kLowHealth1, kLowHealth2, kRecovered };
    /// Animations of the red edge; see `BloodAnimation`.
    std::vector<Ref<PlayableDirector>> BloodAnim;
    Ref<PlayableDirector> anim_BloodPack;
    /// Direction marks, which show from which side the player was hit, and their animations. The order is front, back,
    /// left, right, front left, front right, back left, back right.
    std::vector<Ref<PlayableDirector>> HitTipsAnim;
    std::vector<Ref<SceneObject>> HitTips;

    FIELDS_AND_BASE(BloodView, DamageNumView, PlayerHpBarImage, Img_Shield, Blood, BloodAnim, anim_BloodPack,
                    HitTipsAnim, HitTips)
};

}  // namespace Quillory
