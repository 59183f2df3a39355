#pragma once

#include "engine/ui/graphics/Image.h"
#include "engine/view/Font.h"

namespace Quillory {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

class Text final : public Graphic {
public:
    std::string text;
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    /// Shared by all texts in it; may be none.
    std::shared_ptr<const Font> font;

    FIELDS_AND_BASE(Text, Graphic, text, fontSize, fontStyle)
};

}  // namespace Quillory
