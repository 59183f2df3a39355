#pragma once

#include "engine/view/Font.h"

namespace Quillory {

/// What stands on a screen of the user interface. Headless it keeps its state; only the drawing is left out.
class Graphic : public Component {
public:
    Color color{1, 1, 1, 1};
    /// Whether it stands in the way of the pointer.
    bool raycastTarget = true;

    FIELDS(Graphic, color, raycastTarget)
};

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

class Image final : public Graphic {
public:
    /// The asset path of its picture.
    std::string sprite;

    FIELDS_AND_BASE(Image, Graphic, sprite, mFillAmount)

    float FillAmount() const { return mFillAmount; }
    /// The part of the picture that shows, 0 to 1.
    void SetFillAmount(float amount);

private:
    float mFillAmount = 1;
};

}  // namespace Quillory
