#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Translates the drop-down, label or image on this object when the object is enabled and when its window is shown. A
/// drop-down's options are used as keys. For an image, the translation is a sprite path.
class UILocalize final : public Component {
public:
    std::string File = "Common";
    /// Key of the text. If empty, the component does nothing.
    std::string Key;

    FIELDS(UILocalize, File, Key)

    void Fresh() { OnLocalize(); }
    void OnLocalize();

protected:
    void OnEnable() override { OnLocalize(); }
};

}  // namespace Quillory
