#pragma once

#include "engine/application/Screen.h"
#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// `FillScreen` stretches back over the whole width from a parent that keeps to the safe area. The last two keep a
/// ratio: inside the screen, or covering it.
enum class AdaptMode { None, FillScreen, FillSafeArea, FitInScreen, EnvelopeScreen };
ENUM_NAMES(AdaptMode, "none", "fillScreen", "fillSafeArea", "fitInScreen", "envelopeScreen")

/// Fits its rectangle to the screen, and follows when that changes.
class UIAdaptScreen final : public UIBehaviour {
public:
    AdaptMode adaptMode() const { return m_AdaptMode; }
    void SetAdaptMode(AdaptMode mode);
    /// The ratio that the last two modes keep: width over height.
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
