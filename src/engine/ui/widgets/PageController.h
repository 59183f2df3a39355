#pragma once

#include "engine/ui/UIEvent.h"

namespace Quillory {

/// A named look of an object, with pages counted from 0. An object may carry several.
class PageController final : public Component {
public:
    /// What the pages do to one object. An empty list leaves that side of it alone; so does one that ends before the
    /// page, for colour and alpha.
    struct Part {
        Ref<SceneObject> object;
        /// The pages on which it is active.
        std::vector<int> shownOn;
        /// By page: the colour of its graphic, and the alpha of its canvas group, which is added if it has none.
        std::vector<Color> colors;
        std::vector<float> alphas;

        FIELDS(Part, object, shownOn, colors, alphas)
    };

    std::string name;
    std::vector<Part> parts;
    UIEvent<int> onChanged;

    /// On that very object; none when it has no such controller.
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
