#pragma once

#include "battle/events/BuffEvents.h"
#include "core/events/Subscriptions.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The time that is left of the newest of the player's buffs whose row asks for a bar.
class BuffTimer : public Tracked {
public:
    /// Takes the elements that show the time, and hides their group.
    void SetView(const Ref<SceneObject>& group, const Ref<Image>& slider, const Ref<Image>& icon);
    /// Listens for the buffs that come and go.
    void Listen(Subscriptions& events);
    /// Shows a buff that ends at `endTime`, in milliseconds of the server's clock; not one that has no bar or is over.
    void Begin(int32_t buffId, int64_t endTime);
    /// Counts on and draws the time that is left; called in each frame.
    void Update();
    void End();

private:
    void OnAddBuff(const BuffAddedEvent& told) { Begin(told.buffId, told.endTime); }
    void OnRemoveBuff(const EvtParam& told);
    void OnReconnect();

    Ref<SceneObject> mGroup;
    Ref<Image> mSlider, mIcon;
    /// The milliseconds that the buff had when it was shown, and those that are left.
    float buffEndTime = 0, buffEndTempTime = 0;
    /// By the server's clock.
    int64_t mEndsAt = 0;
    int32_t showBuffId = 0;
};

}  // namespace Quillory
