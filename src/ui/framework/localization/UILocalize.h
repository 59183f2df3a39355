#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Translates the drop-down, label or image on this object when it is enabled and when its window is shown. The options
/// of a drop-down are used as keys. For an image, the translation is the path of a sprite.
class UILocalize final : public Component {
public:
    std::string File = "Common";
    /// The key of the text. If it is empty, the component does nothing.
    std::string Key;

    FIELDS(UILocalize, File, Key)

    void Fresh() { OnLocalize(); }
    void OnLocalize();

protected:
    void OnEnable() override { OnLocalize(); }
};

}  // namespace Quillory
