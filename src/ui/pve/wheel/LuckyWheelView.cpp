/*
 * Shows the slots, highlights them on request, and plays the opening and closing clips.
 * `CreateView` must run first, because it prepares the lists that other methods index without
 * checks. `Hide` only starts the closing clip, whose end leads through `OnCloseComplete` to the
 * resumed battle and the event.
 */
#include "ui/pve/wheel/LuckyWheelView.h"

#include "battle/TimeManager.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void LuckyWheelView::CreateView(SceneObject&) {
    // Drop unassigned entries, since later loops dereference the rest unchecked. This must precede
    // the resize, which gives each image a fade with the same index.
    std::erase_if(items, [](const auto& item) { return !item; });
    std::erase_if(Effects, [](const auto& ring) { return !ring; });
    mFades.resize(Effects.size());
    Anim = GetComponent<TimelineOperation>();
    HideImmediately();
}

bool LuckyWheelView::Show(std::span<const int32_t> finalParts) {
    HideImmediately();
    if (finalParts.size() != items.size()) {
        Debug::LogError("LuckyWheelView: finalParts长度{0}与items长度{1}不符!", finalParts.size(), items.size());
        return false;
    }
    for (size_t i = 0; i < items.size(); ++i) {
        // A part without a table row leaves the slot's former icon in place.
        if (const auto* row = PVEUtil::PartRow(finalParts[i])) SetImage(items[i]->icon.Get(), row->icon_path);
        HudUtil::Show(items[i]->selected, false);
    }
    ShowRoots(true);
    HudUtil::PlayOpenAnimation(Anim, Bind<&LuckyWheelView::OnOpenComplete>(this));
    return true;
}

void LuckyWheelView::Hide() {
    HudUtil::PlayCloseAnimation(Anim, Bind<&LuckyWheelView::OnCloseComplete>(this));
    BlockTouches(false);
}

void LuckyWheelView::HideImmediately() {
    if (Anim) {
        for (const auto& director : Anim->m_kCloseDirectorlist) {
            // Otherwise, a closing clip that is still playing could later hide a newly opened
            // wheel and resume the battle.
            if (director) director->RemoveStopped(Bind<&LuckyWheelView::OnCloseComplete>(this));
        }
    }
    ShowRoots(false);
    BlockTouches(false);
    for (size_t i = 0; i < Effects.size(); ++i) {
        mFades[i].Kill();
        Effects[i]->SetDrawAlpha(0);
    }
}

void LuckyWheelView::Highlight(size_t step, size_t slot) {
    if (Effects.empty()) return;
    // With three images, steps 0 to 4 use images 0, 1, 2, 0 and 1.
    const size_t turn = step % Effects.size();
    Image& ring = *Effects[turn];
    // A fade left from the image's previous turn would keep lowering the alpha of the new
    // highlight.
    mFades[turn].Kill();
    ring.GetTransform().SetPosition(items[slot]->GetTransform().Position());
    ring.SetColor(CircleColor);
    ring.SetDrawAlpha(1);
    mFades[turn] = Tween::Float(1, 0, FadeTime, {&ring, [&ring](float alpha) { ring.SetDrawAlpha(alpha); }});
}

void LuckyWheelView::Mark(size_t slot) {
    HudUtil::Show(items[slot]->selected, true);
}

void LuckyWheelView::ShowRoots(bool visible) {
    HudUtil::Show(dynamicRoot, visible);
    HudUtil::Show(staticRoot, visible);
}

void LuckyWheelView::BlockTouches(bool blocked) {
    if (Raycast) Raycast->SetEnabled(blocked);
}

void LuckyWheelView::OnOpenComplete(PlayableDirector& director) {
    BlockTouches(true);
    director.RemoveStopped(Bind<&LuckyWheelView::OnOpenComplete>(this));
}

void LuckyWheelView::OnCloseComplete(PlayableDirector&) {
    // Hide and resume before raising the event, so that a listener that opens the wheel or pauses
    // again isn't undone.
    HideImmediately();
    TimeManager::PauseFightGameClient(false);
    RaiseEvent(Quillory_ECS_UI_PVE2LuckyWheelFinish);
}

REGISTER_COMPONENT(LuckyWheelItem)
REGISTER_COMPONENT(LuckyWheelView)

}  // namespace Quillory
