#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Puts a translation on the drop-down, label or image of its object when it is enabled and when its window is shown.
/// The options of a drop-down are keys; the text for an image is the path of a sprite.
class UILocalize final : public Component {
public:
    std::string File = "Common";
    /// The key of the text; without one the component does nothing.
    std::string Key;

    FIELDS(UILocalize, File, Key)

    void Fresh() { OnLocalize(); }
    void OnLocalize();

protected:
    void OnEnable() override { OnLocalize(); }
};

}  // namespace Quillory
