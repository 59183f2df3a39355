#include "ui/framework/listeners/EventTriggerListener.h"

#include "engine/application/Screen.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "engine/ui/testing/UITest.h"

namespace Quillory {

using EventTriggerListenerTest = UITest;

TEST_F(EventTriggerListenerTest, KeepsDragFromListAndScalesItToStandardScreen) {
    Screen::SetSize(2400, 1080);
    Make(
        R"({"name": "List", "ScrollRect": {}, "children": [{"name": "Pad", "rect": {"size": [900, 900]}, "Image": {}}]})");
    EventTriggerListener& listener = EventTriggerListener::Get(ObjectAt("List/Pad"));
    std::vector<float> steps;
    const UIEvent<float, float>::Listener note{this, [&](float x, float y) { steps.insert(steps.end(), {x, y}); }};
    listener.onBeginDrag.AddListener(note);
    listener.onDrag.AddListener(note);
    EXPECT_TRUE(ui.Drag("Pad", {240, 50}, /*frames=*/1));
    // The start of the drag is reported in pixels, the drag itself as if the screen had 1920 x 1080 pixels.
    EXPECT_EQ(steps, (std::vector<float>{240, 50, 240 * 1920 / 2400, 50}));
    EXPECT_EQ(At<ScrollRect>("List").Content()->AnchoredPosition(), Vector2());
}

}  // namespace Quillory
