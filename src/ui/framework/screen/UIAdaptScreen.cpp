#include "ui/framework/screen/UIAdaptScreen.h"

#include "engine/scene/ComponentClass.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

namespace {

Vector2 GetScreenSize() {
    return {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

/// Scales a background designed for 16:9 to cover the screen. Ignores later changes of the screen size.
class BackgroundFit final : public Component {
    void Start() override {
        mScreen = GetScreenSize();
        OnEnable();
    }
    void OnEnable() override {
        constexpr float kDesignAspect = 1.7777778f;
        if (mScreen.y == 0) return;
        const float aspect = mScreen.x / mScreen.y;
        GetTransform().SetLocalScale(aspect > kDesignAspect ? Vector3{aspect / kDesignAspect, 1, 1}
                                                            : Vector3{1, kDesignAspect / aspect, 1});
    }

    Vector2 mScreen;
};

}  // namespace

void UIAdaptScreen::SetAdaptMode(AdaptMode mode) {
    m_AdaptMode = mode;
    SetDirty();
}

void UIAdaptScreen::SetAdaptRatio(float ratio) {
    m_AdaptRatio = ratio;
    SetDirty();
}

void UIAdaptScreen::Update() {
    if (Screen::SafeArea() == lastSafeArea && Screen::Orientation() == lastOrientation) return;
    lastSafeArea = Screen::SafeArea();
    lastOrientation = Screen::Orientation();
    SetDirty();
}

void UIAdaptScreen::Stretch(float left, float right) const {
    Rectangle().SetAnchors({left, 0}, {right, 1});
    Rectangle().SetOffsets({}, {});
}

void UIAdaptScreen::SetDirty() {
    if (!IsActiveAndEnabled()) return;
    const float width = GetScreenSize().x;
    const Rect safe = Screen::SafeArea();
    // `Stretch` sets the object's left and right edge, as fractions of the parent's width.
    switch (m_AdaptMode) {
        case AdaptMode::None: break;
        case AdaptMode::FillScreen: {
            // In this mode, the parent only fills the safe area. Extend the object beyond it, to the screen's edges.
            const float leftMargin = safe.x, rightMargin = width - safe.XMax();
            Stretch(-leftMargin / safe.width, 1 + rightMargin / safe.width);
            break;
        }
        case AdaptMode::FillSafeArea: Stretch(safe.x / width, safe.XMax() / width); break;
        case AdaptMode::FitInScreen:
        case AdaptMode::EnvelopeScreen: StretchWithRatio(); break;
    }
}

void UIAdaptScreen::StretchWithRatio() const {
    const auto [width, height] = GetScreenSize();
    Stretch(0, 1);
    const bool isScreenWider = width > height * m_AdaptRatio;
    const bool keepsWidth = m_AdaptMode == AdaptMode::EnvelopeScreen ? isScreenWider : !isScreenWider;
    if (keepsWidth) Rectangle().SetSizeDelta({0, width / m_AdaptRatio - height});
    else Rectangle().SetSizeDelta({height * m_AdaptRatio - width, 0});
}

REGISTER_COMPONENT(UIAdaptScreen)
REGISTER_COMPONENT(BackgroundFit)

}  // namespace Quillory
