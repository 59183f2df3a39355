#pragma once

#include "battle/events/BuffEvents.h"
#include "core/events/Subscriptions.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// Shows the remaining time of the player's newest buff. Ignores buffs whose table row has no `skillbuff_slider`.
class BuffTimer : public Tracked {
public:
    /// Sets the elements that show the remaining time, and hides them.
    void SetView(const Ref<SceneObject>& group, const Ref<Image>& slider, const Ref<Image>& icon);
    /// Starts listening for new and removed buffs.
    void Listen(Subscriptions& events);
    /// Shows a buff. Does nothing if the buff has already ended, or if its table row has no `skillbuff_slider`.
    /// `endTime` is a server time in milliseconds. If it isn't positive, the buff has no fixed end, and stays visible
    /// until it is removed.
    void Begin(int32_t buffId, int64_t endTime);
    /// Updates the remaining time. Must be called every frame.
    void Update();
    void End();

private:
    void OnAddBuff(const BuffAddedEvent& event) { Begin(event.buffId, event.endTime); }
    void OnRemoveBuff(const EvtParam& event);
    void OnReconnect();

    Ref<SceneObject> mGroup;
    Ref<Image> mSlider, mIcon;
    /// How long the buff lasts, measured in milliseconds from the moment it appeared. Not positive if there is no buff,
    /// or if the buff has no fixed end.
    float buffEndTime = 0;
    /// The buff's remaining time in milliseconds.
    float buffEndTempTime = 0;
    /// End of the buff (server time in milliseconds).
    int64_t mEndsAt = 0;
    int32_t showBuffId = 0;
};

}  // namespace Quillory
