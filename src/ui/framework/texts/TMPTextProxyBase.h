#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

/// Represents a label that only exists while its window is shown.
class TMPTextProxyBase : public Component {
public:
    const std::string& text() const { return m_text; }
    const Color& color() const { return m_fontColor; }
    float fontSize() const { return m_fontSize; }

    virtual void SetText(std::string_view text) = 0;
    virtual void SetColor(const Color& color) = 0;
    virtual void SetColorAlpha(float alpha) = 0;
    /// Sets the font size until the label is returned to the pool.
    virtual void SetFontSize(float size) = 0;
    /// Returns the label that currently shows the text. Null if there is none, for example while the window is hidden.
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
