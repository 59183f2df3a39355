#include "engine/device/window/WindowEvents.h"

#include <SDL2/SDL.h>

#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/device/testing/RenderingTest.h"
#include "engine/input/Touches.h"
#include "engine/ui/widgets/InputField.h"

namespace Quillory {

class WindowEventsTest : public RenderingTest {
protected:
    /// Sends each event in a separate frame.
    void Send(std::initializer_list<SDL_Event> all) {
        for (SDL_Event event : all) {
            SDL_PushEvent(&event);
            events.Pump();
            RunFrames(1);
        }
    }
    static SDL_Event LeftButtonEvent(uint32_t type, int x, int y) {
        return {.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y}};
    }

    WindowEvents events{1};
};

TEST_F(WindowEventsTest, ClickAndTypedTextReachInputField) {
    const SceneObject& canvas = Make(R"({"Canvas": {}, "GraphicRaycaster": {}, "children": [
        {"name": "Field", "rect": {"anchor": "top-left", "size": [100, 30]}, "Image": {},
         "InputField": {"textComponent": "Field/Label"}, "children": [{"name": "Label", "rect": "fill", "Text": {}}]}]})");
    const SDL_Event text{.text = {.type = SDL_TEXTINPUT, .text = "Việt 守住"}};
    // Holding the backspace key repeats it. Each time, it deletes a whole character.
    const SDL_Event back{.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE}}};
    SDL_Event again = back;
    again.key.repeat = 1;
    RunFrames(1);
    Send({LeftButtonEvent(SDL_MOUSEBUTTONDOWN, 50, 10), LeftButtonEvent(SDL_MOUSEBUTTONUP, 50, 10), text, text, back,
          again});
    EXPECT_EQ(canvas.GetComponentInChildren<InputField>()->GetText(), "Việt 守住Việt ");
}

TEST_F(WindowEventsTest, KeyThatCompletesSyllableComesAfterIt) {
    // While nobody types, SDL discards all text.
    const struct Typist : Tracked {
    } typist;
    Keyboard::SetTextReceiver(&typist);
    events.Pump();

    const auto press = [](SDL_Keycode key) { return SDL_Event{.key = {.type = SDL_KEYDOWN, .keysym = {.sym = key}}}; };
    const SDL_Event syllable{.text = {.type = SDL_TEXTINPUT, .text = "한"}};
    // Reports all events in one frame, and returns what they type.
    const auto typedBy = [&](std::initializer_list<SDL_Event> all) {
        for (SDL_Event event : all) SDL_PushEvent(&event);
        events.Pump();
        RunFrames(1);
        std::u32string typed;
        for (const KeyStroke& stroke : Keyboard::Strokes()) {
            if (stroke.character) typed += stroke.character;
            else if (stroke.key == KeyCode::Return) typed += U'\n';
        }
        return typed;
    };
    EXPECT_EQ(typedBy({press(SDLK_SPACE), {.text = {.type = SDL_TEXTINPUT, .text = " "}}, syllable}), U"한 ");
    EXPECT_EQ(typedBy({press(SDLK_KP_1), {.text = {.type = SDL_TEXTINPUT, .text = "1"}}, press(SDLK_RETURN), syllable}),
              U"한1\n");
}

TEST_F(WindowEventsTest, HandlesFocusSizeAndClosing) {
    // The click is in the top row of the window, which is 100 pixels high. The touch is at the centre of the pixel, and
    // measured from the bottom.
    Send({LeftButtonEvent(SDL_MOUSEBUTTONDOWN, 10, 0),
          {.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}}});
    ASSERT_EQ(Touches::Count(), 1u);
    EXPECT_EQ(Touches::All()[0].position, Vector2(10.5f, 99.5f));
    EXPECT_EQ(Touches::All()[0].phase, TouchPhase::Canceled);

    Send({{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_SIZE_CHANGED, .data1 = 300, .data2 = 40}}});
    EXPECT_EQ(Screen::Width(), 300);
    EXPECT_FALSE(Application::Current().quitRequested);
    Send({{.type = SDL_QUIT}});
    EXPECT_TRUE(Application::Current().quitRequested);
}

}  // namespace Quillory
