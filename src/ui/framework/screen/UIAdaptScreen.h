#pragma once

#include "engine/application/Screen.h"
#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// With `FillScreen`, the object fills the whole screen, provided that its parent fills the safe area. The last two
/// modes keep a fixed aspect ratio: `FitInScreen` fits the object into the screen, `EnvelopeScreen` makes it cover the
/// screen.
enum class AdaptMode { None, FillScreen, FillSafeArea, FitInScreen, EnvelopeScreen };
ENUM_NAMES(AdaptMode, "none", "fillScreen", "fillSafeArea", "fitInScreen", "envelopeScreen")

/// Fits this object to the screen, and adapts it when the screen changes.
class UIAdaptScreen final : public UIBehaviour {
public:
    AdaptMode adaptMode() const { return m_AdaptMode; }
    void SetAdaptMode(AdaptMode mode);
    /// Width divided by height, for `FitInScreen` and `EnvelopeScreen`.
    float adaptRatio() const { return m_AdaptRatio; }
    void SetAdaptRatio(float ratio);
    void SetDirty();

    FIELDS(UIAdaptScreen, m_AdaptMode, m_AdaptRatio)

private:
    void OnEnable() override { SetDirty(); }
    void Update() override;
    void Stretch(float left, float right) const;

    AdaptMode m_AdaptMode = AdaptMode::None;
    float m_AdaptRatio = 1;
    Rect lastSafeArea;
    ScreenOrientation lastOrientation = ScreenOrientation::Unknown;
};

}  // namespace Quillory
