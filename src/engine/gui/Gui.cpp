#include "engine/gui/Gui.h"

#include <imgui.h>
#include <imgui_internal.h>

#include "engine/application/Screen.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"
#include "engine/gui/Overlay.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touches.h"
#include "engine/scene/FrameLoop.h"
#include "engine/text/TextMesh.h"
#include "engine/time/Time.h"
#include "engine/ui/pointer/PointerInput.h"

namespace Quillory {

namespace {

constexpr ImU32 kBoxFill = IM_COL32(20, 25, 54, 215), kWellFill = IM_COL32(12, 15, 36, 235);
constexpr ImU32 kRestFill = IM_COL32(58, 69, 133, 235), kHoverFill = IM_COL32(78, 92, 170, 245);
constexpr ImU32 kLitFill = IM_COL32(47, 155, 242, 255);
constexpr float kGuiRounding = 6, kGuiPadding = 4;
/// Height of the line on which a slider's handle moves, in pixels.
constexpr float kSliderLineHeight = 10;
/// Font size down to which text shrinks to fit into its control.
constexpr float kMinFontSize = 10;
/// Width of the outline around text without a control, relative to the font size.
constexpr float kOutlineWidth = 0.07f;

/// What is behind a text.
enum class Background {
    /// The text is on a filled control. It keeps a distance from the control's edges, and shrinks to fit.
    Control,
    /// The text is directly on the scene. It may extend beyond its rectangle, and has an outline to stand out.
    Scene,
};

ImRect AreaOf(const Rect& rect) {
    return {rect.x, rect.y, rect.XMax(), rect.YMax()};
}

}  // namespace

/// Dear ImGui handles the pointer and creates the boxes. We draw the text ourselves, because ImGui's font has no
/// Chinese characters.
struct GuiState {
    struct Entry {
        Ref<Component> owner;
        Overlay* overlay;
    };

    GuiState() {
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = io.LogFilename = nullptr;
        io.Fonts->Build();
        ImGui::GetStyle().GrabMinSize = 16;
        FrameLoop::Add(FrameStage::Layout, Bind<&GuiState::RunFrame>(this));
        PointerInput::SetHitBlocker(Bind<&GuiState::Covers>(this));
    }

    /// Called in each frame. All overlays add their controls again.
    void RunFrame() {
        controls.clear();
        mesh.Clear();

        // Remove the overlays of destroyed components.
        overlays.RemoveAll([](const Entry& entry) { return !entry.owner; });

        const auto isShown = [](const Entry& entry) { return entry.owner && entry.owner->IsActiveAndEnabled(); };
        if (!overlays.Find(isShown)) {
            // The control that a finger was pressing, if any, has disappeared.
            finger.reset();
            ImGui::ClearActiveID();
            return;
        }

        Begin();
        Gui gui(*this);
        overlays.ForEach([&](const Entry& entry) {
            if (!isShown(entry)) return;
            CallGuarded(typeid(*entry.overlay), "OnOverlay", [&] { entry.overlay->OnOverlay(gui); });
        });
        ImGui::End();
        ImGui::EndFrame();
    }

    /// Starts a frame of ImGui, with one invisible window that covers the screen and contains all controls.
    void Begin() {
        ImGuiIO& io = ImGui::GetIO();
        io.DisplaySize = {float(Screen::Width()), float(Screen::Height())};
        io.DeltaTime = std::max(Time::UnscaledDeltaTime(), 1e-4f);
        FollowPointer(io);
        ImGui::NewFrame();
        ImGui::SetNextWindowPos({0, 0});
        ImGui::SetNextWindowSize(io.DisplaySize);
        ImGui::Begin("Overlay", nullptr,
                     ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoMove |
                         ImGuiWindowFlags_NoNav | ImGuiWindowFlags_NoSavedSettings);
    }

    /// Follows the finger that pressed a control. Other fingers are ignored, because they may be using the game's own
    /// controls. Called before the overlays add this frame's controls, so `controlAreas` are those of the last frame.
    void FollowPointer(ImGuiIO& io) {
        for (const Touch& touch : Touches::All()) {
            if (!finger && touch.phase == TouchPhase::Began && IsInside(touch.position, controlAreas))
                finger = touch.fingerId;
        }

        // Without a touch, the mouse still highlights the control that it points at.
        const Touch* touch = finger ? Touches::Find(*finger) : nullptr;
        const Vector2 pixel = touch ? touch->position : Mouse::Position();
        io.MousePos = {pixel.x, io.DisplaySize.y - pixel.y};
        io.MouseDown[0] = touch && !touch->IsOver();

        // If a touch ends on the control that it pressed (the active control), ImGui reports a click. Prevent this if
        // the touch was cancelled.
        if (!touch || touch->phase == TouchPhase::Canceled) ImGui::ClearActiveID();
        if (!io.MouseDown[0]) finger.reset();

        // `AddControl` fills the list again.
        controlAreas.clear();
    }

    /// Returns whether one of the rectangles contains the pixel.
    static bool IsInside(Vector2 pixel, const std::vector<Rect>& rects) {
        const Vector2 point{pixel.x, float(Screen::Height()) - pixel.y};
        return std::ranges::any_of(rects, [&](const Rect& rect) { return rect.Contains(point); });
    }
    /// Returns whether the GUI handles a click at this pixel. The canvases then ignore the click.
    bool Covers(Vector2 pixel) const {
        // If no overlay was shown in the last frame, `controlAreas` is out of date.
        return !controls.empty() && IsInside(pixel, controlAreas);
    }

    /// Adds a control to the list and returns its ID.
    ImGuiID AddControl(GuiControl::Kind kind, const Rect& rect, std::string_view text, const Color& color) {
        controls.push_back({.kind = kind, .text = std::string(text), .rect = rect, .textColor = color});
        if (kind != GuiControl::Kind::Label) controlAreas.push_back(rect);
        return ImHashData(&rect, sizeof rect, ImU32(kind) + 1);
    }

    /// Returns whether the control was clicked. If the pointer is on the control, changes the colour `fill`, unless the
    /// control is already lit.
    static bool PressAndHighlight(ImGuiID id, const Rect& rect, ImU32& fill) {
        bool hovered = false, held = false;
        ImGui::KeepAliveID(id);
        const bool clicked = ImGui::ButtonBehavior(AreaOf(rect), id, &hovered, &held);
        if (hovered && fill != kLitFill) fill = held ? kLitFill : kHoverFill;
        return clicked;
    }

    /// Draws a rounded rectangle. Draws nothing if the area isn't finite: overlays may calculate any rectangle for
    /// their controls.
    void Fill(const ImRect& area, ImU32 color) {
        if (!std::isfinite(area.GetWidth() + area.GetHeight())) return;

        // Let ImGui create the triangles, and append them to the mesh. ImGui measures from the top of the screen.
        boxes._ResetForNewFrame();
        boxes.AddRectFilled(area.Min, area.Max, color, kGuiRounding);
        const auto first = uint32_t(mesh.vertices.size());
        for (const ImDrawVert& vertex : boxes.VtxBuffer) {
            const ImVec4 c = ImGui::ColorConvertU32ToFloat4(vertex.col);
            mesh.AddVertex({vertex.pos.x, float(Screen::Height()) - vertex.pos.y, 0}, {c.x, c.y, c.z, c.w}, {});
        }
        for (const ImDrawIdx index : boxes.IdxBuffer) mesh.indices.push_back(first + index);
    }

    /// Draws text. `defaultAlignment` applies if the style doesn't specify an alignment.
    void Write(const Rect& rect, std::string_view text, const GuiStyle& style, Alignment defaultAlignment,
               Background background) {
        // On a control, the text must fit into the control. On the scene, it may be longer, but needs an outline to
        // stand out.
        const bool isOnControl = background == Background::Control;
        const float padding = isOnControl ? kGuiPadding : 0;
        layout.Build(text, {.size = float(style.fontSize),
                            .style = style.fontStyle,
                            .color = style.textColor,
                            .tags = TagSet::None,
                            .box = {rect.x + padding, float(Screen::Height()) - rect.YMax(), rect.width - 2 * padding,
                                    rect.height},
                            .alignment = PivotOf(style.alignment.value_or(defaultAlignment)),
                            .wrap = isOnControl,
                            .autoSize = isOnControl,
                            .smallest = std::min(float(style.fontSize), kMinFontSize),
                            .largest = float(style.fontSize)});
        letters.Clear();
        TextMesh::Add(layout, letters);
        if (!isOnControl) TextMesh::AddOutline(kOutlineWidth, {0, 0, 0, 0.75f}, letters);

        // Append the letters to the mesh of the whole GUI.
        const auto first = uint32_t(mesh.vertices.size());
        mesh.vertices.insert(mesh.vertices.end(), letters.vertices.begin(), letters.vertices.end());
        for (const uint32_t index : letters.indices) mesh.indices.push_back(first + index);
    }

    struct DestroyContext {
        void operator()(ImGuiContext* context) const { ImGui::DestroyContext(context); }
    };

    /// Declared before `boxes`, which must be destroyed first.
    std::unique_ptr<ImGuiContext, DestroyContext> context{ImGui::CreateContext()};
    ImDrawList boxes{ImGui::GetDrawListSharedData()};
    StableList<Entry> overlays;
    std::vector<GuiControl> controls;
    /// The areas in which the GUI handles clicks and touches: those of all controls in the last frame, except labels.
    std::vector<Rect> controlAreas;
    /// ID of the finger that is pressing a control.
    std::optional<int> finger;
    TextLayout layout;
    VertexStream letters, mesh;
};

void Gui::Add(Component& owner, Overlay& overlay) {
    Runtime::State<GuiState>().overlays.Add({&owner, &overlay});
}

std::span<const GuiControl> Gui::Controls() {
    if (!Runtime::Has<GuiState>()) return {};
    return Runtime::State<GuiState>().controls;
}

const VertexStream* Gui::GetMesh() {
    return Controls().empty() ? nullptr : &Runtime::State<GuiState>().mesh;
}

void Gui::Label(const Rect& rect, std::string_view text, const GuiStyle& style) {
    mState.AddControl(GuiControl::Kind::Label, rect, text, style.textColor);
    mState.Write(rect, text, style, Alignment::TopLeft, Background::Scene);
}

void Gui::Box(const Rect& rect, std::string_view title, const GuiStyle& style) {
    mState.AddControl(GuiControl::Kind::Box, rect, title, style.textColor);
    mState.Fill(AreaOf(rect), kBoxFill);
    mState.Write(rect, title, style, Alignment::Top, Background::Control);
}

bool Gui::Pressable(GuiControl::Kind kind, const Rect& rect, std::string_view text, const GuiStyle& style, bool lit) {
    ImU32 fill = lit ? kLitFill : kRestFill;
    const bool clicked = GuiState::PressAndHighlight(mState.AddControl(kind, rect, text, style.textColor), rect, fill);
    ImRect face = AreaOf(rect);
    face.Expand(-1);
    mState.Fill(face, fill);
    mState.Write(rect, text, style, Alignment::Center, Background::Control);
    return clicked;
}

bool Gui::Button(const Rect& rect, std::string_view text, const GuiStyle& style) {
    return Pressable(GuiControl::Kind::Button, rect, text, style, /*lit=*/false);
}

bool Gui::Toggle(const Rect& rect, bool value, std::string_view text, const GuiStyle& style) {
    ImU32 fill = kRestFill;
    const ImGuiID id = mState.AddControl(GuiControl::Kind::Toggle, rect, text, style.textColor);
    if (GuiState::PressAndHighlight(id, rect, fill)) value = !value;

    // Draw a square box on the left, with a smaller square inside that shows the value, and the text to its right.
    const float side = std::min({rect.width, rect.height, 1.25f * style.fontSize}), indent = side + 2 * kGuiPadding;
    ImRect box = AreaOf({rect.x, rect.Center().y - side / 2, side, side});
    mState.Fill(box, fill);
    box.Expand(-side / 6);
    mState.Fill(box, value ? kLitFill : kWellFill);
    mState.Write({rect.x + indent, rect.y, rect.width - indent, rect.height}, text, style, Alignment::Left,
                 Background::Scene);
    return value;
}

float Gui::Slider(const Rect& rect, float value, float min, float max) {
    const ImGuiID id = mState.AddControl(GuiControl::Kind::Slider, rect, /*text=*/{}, /*color=*/{});
    // `SliderBehavior` doesn't accept limits close to the largest float. NaN isn't valid either.
    constexpr float kMaxLimit = 1e30f;
    const bool hasValidLimits = std::abs(min) < kMaxLimit && std::abs(max) < kMaxLimit;
    if (!hasValidLimits) return value;

    const ImRect area = AreaOf(rect);
    ImGui::KeepAliveID(id);
    // A press on the slider makes it the active control, so that it follows the finger even outside its area.
    ImGui::ButtonBehavior(area, id, /*out_hovered=*/nullptr, /*out_held=*/nullptr);
    ImRect grab;
    ImGui::SliderBehavior(area, id, ImGuiDataType_Float, &value, &min, &max, "%f", ImGuiSliderFlags_NoRoundToFormat,
                          &grab);
    mState.Fill(AreaOf({rect.x, rect.Center().y - kSliderLineHeight / 2, rect.width, kSliderLineHeight}), kWellFill);
    mState.Fill(grab, kLitFill);
    return value;
}

int Gui::ChoiceGrid(const Rect& rect, int chosen, std::span<const std::string_view> texts, int columns,
                    const GuiStyle& style) {
    const int count = int(texts.size());
    if (count == 0 || columns <= 0) return chosen;
    const int rows = (count - 1) / columns + 1;
    const Vector2 size{rect.width / float(columns), rect.height / float(rows)};
    int newChoice = chosen;
    for (int i = 0; i < count; ++i) {
        const Rect cell{rect.x + float(i % columns) * size.x, rect.y + float(i / columns) * size.y, size.x, size.y};
        if (Pressable(GuiControl::Kind::Choice, cell, texts[i], style, /*lit=*/i == chosen)) newChoice = i;
    }
    return newChoice;
}

}  // namespace Quillory
