#pragma once

#include "engine/ui/UIEvent.h"

namespace Quillory {

/// Switches the appearance of objects between several states, called pages, which are numbered from 0. An object can
/// have several controllers with different names.
class PageController final : public Component {
public:
    /// How the pages change one object. If `colors` or `alphas` has no entry for a page, the current value is kept.
    struct Part {
        Ref<SceneObject> object;
        /// Pages on which the object is active. If empty, the object isn't activated or deactivated.
        std::vector<int> shownOn;
        /// Colour of the object's graphic on each page.
        std::vector<Color> colors;
        /// Alpha of the object's canvas group on each page. The group is added if it is missing.
        std::vector<float> alphas;

        FIELDS(Part, object, shownOn, colors, alphas)
    };

    std::string name;
    std::vector<Part> parts;
    UIEvent<int> onChanged;

    /// Returns the controller with the given name on an object; null if there is none.
    static PageController* Find(const SceneObject& object, std::string_view name);

    void SetPage(int page);

    FIELDS(PageController, name, mPage, parts, onChanged)
    METHODS(PageController, SetPage)
    void OnFieldsWritten() override { Apply(); }

protected:
    void Awake() override { Apply(); }

private:
    void Apply();

    int mPage = 0;
};

}  // namespace Quillory
