#pragma once

#include "battle/events/BuffEvents.h"
#include "core/events/Subscriptions.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The time that is left of the newest of the player's buffs whose row asks for a bar.
class BuffTimer : public Tracked {
public:
    /// Hides the group.
    void SetView(const Ref<SceneObject>& group, const Ref<Image>& slider, const Ref<Image>& icon);
    /// For the buffs that come and go.
    void Listen(Subscriptions& events);
    /// The end is in milliseconds of the server's clock. Nothing for a buff that has no bar or is over.
    void Begin(int32_t buffId, int64_t endTime);
    /// In each frame.
    void Update();
    void End();

private:
    void OnAddBuff(const BuffAddedEvent& told) { Begin(told.buffId, told.endTime); }
    void OnRemoveBuff(const EvtParam& told);

    Ref<SceneObject> mGroup;
    Ref<Image> mSlider, mIcon;
    /// Milliseconds of the buff, and those that are left.
    float buffEndTime = 0, buffEndTempTime = 0;
    int32_t showBuffId = 0;
};

}  // namespace Quillory
