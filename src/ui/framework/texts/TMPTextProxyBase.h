#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

/// Stands for a label that is only there while its window is shown.
class TMPTextProxyBase : public Component {
public:
    const std::string& text() const { return m_text; }
    const Color& color() const { return m_fontColor; }
    float fontSize() const { return m_fontSize; }

    virtual void SetText(std::string_view text) = 0;
    virtual void SetColor(const Color& color) = 0;
    virtual void SetColorAlpha(float alpha) = 0;
    /// Sets the size of the font, which holds only until the label is given back.
    virtual void SetFontSize(float size) = 0;
    /// The borrowed label, or none.
    virtual RichText* GetDynamicText() const = 0;
    virtual void CreateFromPool() = 0;
    virtual void ReturnToPool() = 0;

    FIELDS(TMPTextProxyBase, m_text, m_fontColor, m_fontSize)

protected:
    std::string m_text;
    Color m_fontColor{1, 1, 1, 1};
    float m_fontSize = 0;
};

}  // namespace Quillory
