#pragma once

#include <string>
#include <vector>

#include "ui/framework/localization/UILocalizationConfig.h"

namespace Quillory {

class SceneObject;

/// Whether the texts of the content are there. The bundles have to be.
class TextCheck {
public:
    TextCheck();

    /// A line for each row that lacks a language, in which it would be empty.
    std::vector<std::string> Gaps();
    /// A line for each key that a label of the tree names and no row has: the game would show the key.
    std::vector<std::string> LostKeys(const SceneObject& root, const std::string& file) const;

private:
    UILocalizationConfig mTexts;
};

}  // namespace Quillory
