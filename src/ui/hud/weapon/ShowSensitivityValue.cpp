#include "battle/weapons/OperatorController.h"
#include "engine/base/Debug.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/widgets/Slider.h"

namespace Quillory {

/// Shows the aiming sensitivity while its slider is being dragged.
class ShowSensitivityValue final : public Component {
public:
    Ref<Slider> slider;
    Ref<SceneObject> labelRoot;
    /// The label that shows the value. Defaults to the one at the path "Handle Slide Area/Num" below `labelRoot`.
    Ref<Label> text;
    /// Initial value of the slider.
    float defaultValue = 0;

    void ShowSensitivity(float) {
        if (!labelRoot || !slider) return;
        labelRoot->SetActive(true);
        if (!text) FindText();
        const OperatorController& aim = OperatorController::Instance();
        if (text)
            text->SetTextFormat("{0:F2}",
                                LerpUnclamped(aim.minhorizontalValue, aim.maxhorizontalValue, slider->Value()) * 100);
    }
    void HideSensitivity() {
        if (labelRoot) labelRoot->SetActive(false);
    }

    FIELDS(ShowSensitivityValue, slider, labelRoot, text)
    METHODS(ShowSensitivityValue, ShowSensitivity, HideSensitivity)

private:
    void Start() override {
        if (slider) defaultValue = slider->Value();
    }
    void FindText() {
        const Transform* child = labelRoot->GetTransform().Find("Handle Slide Area/Num");
        if (!child) return;
        text = child->Object().GetComponent<Label>();
        if (!text) Debug::LogError("Can't Find Text Component at Handle Slide Area/Num");
    }
};

REGISTER_COMPONENT(ShowSensitivityValue)

}  // namespace Quillory
