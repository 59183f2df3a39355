#include "ui/framework/visibility/UIGameObjectExt.h"

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/base/Runtime.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/pointer/GraphicRaycaster.h"
#include "engine/ui/pointer/PointerInput.h"
#include "ui/framework/ComponentsBelow.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/localization/UILocalize.h"

namespace Quillory {

void UIGameObjectExt::UIWindowSetActiveExt(SceneObject& root, bool active) {
    // A hidden window stays active, because moving it out of view is cheaper than deactivating it. Deselect any input
    // field in it, which would otherwise still receive key presses.
    const SceneObject* selected = active ? nullptr : PointerInput::Selected();
    if (selected && selected->GetTransform().IsChildOf(root.GetTransform())) PointerInput::SetSelected(nullptr);
    UIItemSetActiveExt(root, active);
    auto& group = root.GetOrAddComponent<CanvasGroup>();
    group.SetBlocksRaycasts(active);
    group.SetAlpha(active ? 1 : 0);

    const auto follow = [active](Component& component) { component.SetEnabled(active); };
    ForEachBelow<GraphicRaycaster>(root, follow);
    ForEachBelow<ParticleSystem>(root, [active](ParticleSystem& particles) {
        if (!active) return particles.Stop();
        if (particles.main.playOnAwake) particles.Play();
    });
    ForEachBelow<Animation>(root, follow);
    ForEachBelow<Animator>(root, follow);
    if (active) ForEachBelow<UILocalize>(root, [](UILocalize& text) { text.Fresh(); });

    // Change the music if the window has rules for it.
    Runtime::State<UIServices>().windowMusic(root, active);
}

}  // namespace Quillory
