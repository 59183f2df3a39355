#pragma once

#include "engine/application/Screen.h"
#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// Which part of the screen an object fills.
enum class AdaptMode {
    None,
    /// Fills the screen. The parent must fill the safe area.
    FillScreen,
    /// Fills the safe area. The parent must fill the screen.
    FillSafeArea,
    /// Keeps the aspect ratio, and is as large as fits into the screen. The parent must fill the screen.
    FitInScreen,
    /// Keeps the aspect ratio, and is just large enough to cover the screen. The parent must fill the screen.
    EnvelopeScreen
};
ENUM_NAMES(AdaptMode, "none", "fillScreen", "fillSafeArea", "fitInScreen", "envelopeScreen")

/// Fits this object to the screen, and adapts it when the screen changes.
class UIAdaptScreen final : public UIBehaviour {
public:
    AdaptMode adaptMode() const { return m_AdaptMode; }
    void SetAdaptMode(AdaptMode mode);
    /// Width divided by height, for `FitInScreen` and `EnvelopeScreen`.
    float adaptRatio() const { return m_AdaptRatio; }
    void SetAdaptRatio(float ratio);
    /// Fits the object to the screen again. Despite its name, does so immediately.
    void SetDirty();

    FIELDS(UIAdaptScreen, m_AdaptMode, m_AdaptRatio)

private:
    void OnEnable() override { SetDirty(); }
    void Update() override;
    /// Makes the object as high as its parent. `left` and `right` are the object's edges, as fractions of the parent's
    /// width: 0 is the parent's left edge, and 1 its right edge.
    void Stretch(float left, float right) const;
    /// Gives the object the size of its parent, and then changes either the width or the height, so that the aspect
    /// ratio is correct.
    void StretchWithRatio() const;

    AdaptMode m_AdaptMode = AdaptMode::None;
    float m_AdaptRatio = 1;
    Rect lastSafeArea;
    ScreenOrientation lastOrientation = ScreenOrientation::Unknown;
};

}  // namespace Quillory
