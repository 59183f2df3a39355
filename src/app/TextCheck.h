#pragma once

#include <string>
#include <vector>

#include "ui/framework/localization/UILocalizationConfig.h"

namespace Quillory {

class SceneObject;

/// Finds missing texts and translations in the content. Call `Bundles::Init` before you create this object.
class TextCheck {
public:
    TextCheck();

    /// Returns one line for each text that isn't translated into all languages.
    std::vector<std::string> MissingTexts();
    /// Returns one line for each text key that is used by a label below `root` but missing from all tables. The game
    /// would show the key itself.
    std::vector<std::string> UnknownKeys(const SceneObject& root, const std::string& file) const;

private:
    UILocalizationConfig mTexts;
};

}  // namespace Quillory
