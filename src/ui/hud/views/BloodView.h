#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Base of the views to which a `BloodController` can be bound.
class DamageNumView : public Component, public IUIView {
public:
    /// The place around which the numbers of the player's own hits appear.
    Ref<Transform> DamageNumRoot;

    FIELDS(DamageNumView, DamageNumRoot)
};

/// Base of the views that also show the player's own health.
class BloodView : public DamageNumView {
public:
    /// The bars of health and shield, which get dividing lines.
    Ref<Image> PlayerHpBarImage, Img_Shield;
    /// The red edge of low health.
    Ref<SceneObject> Blood;
    /// Two animations that play when the health gets low, and one for its recovery.
    std::vector<Ref<PlayableDirector>> BloodAnim;
    Ref<PlayableDirector> anim_BloodPack;
    /// The marks of hits from the front, back, left and right; then front left, front right, back left and back right.
    std::vector<Ref<PlayableDirector>> HitTipsAnim;
    std::vector<Ref<SceneObject>> HitTips;

    FIELDS_AND_BASE(BloodView, DamageNumView, PlayerHpBarImage, Img_Shield, Blood, BloodAnim, anim_BloodPack,
                    HitTipsAnim, HitTips)
};

}  // namespace Quillory
