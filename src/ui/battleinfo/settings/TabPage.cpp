#include "engine/scene/ComponentClass.h"
#include "engine/ui/widgets/Toggle.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

/// Shows a page while the toggle on the same object is on.
class TabPage final : public Component {
public:
    Ref<SceneObject> page;

    FIELDS(TabPage, page)

private:
    void Awake() override {
        Toggle& toggle = need(GetComponent<Toggle>(), "toggle of the tab");
        toggle.onValueChanged.AddListener({this, [this](bool isOn) { HudUtil::Show(page, isOn); }});
        HudUtil::Show(page, toggle.IsOn());
    }
};

REGISTER_COMPONENT(TabPage)

}  // namespace Quillory
