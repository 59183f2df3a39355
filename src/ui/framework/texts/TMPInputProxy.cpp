#include "ui/framework/texts/TMPInputProxy.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void TMPInputProxy::UpdateTextRef() {
    if (!m_kInput || !m_kInputTextProxy || !m_kInputPlaceHolder) return;
    RichText* label = m_kInputTextProxy->GetDynamicText();
    if (label) m_kInput->SetTextViewport(&label->Rectangle());
    m_kInput->SetTextComponent(label);
    m_kInput->SetPlaceholder(m_kInputPlaceHolder->GetDynamicText());
}

void TMPInputProxy::RemoveTextRef() {
    if (!m_kInput) return;
    m_kInput->SetTextComponent(nullptr);
    // Also disconnect the placeholder and the viewport. Both are pooled labels, which other windows will reuse.
    m_kInput->SetPlaceholder(nullptr);
    m_kInput->SetTextViewport(nullptr);
}

REGISTER_COMPONENT(TMPInputProxy)

}  // namespace Quillory
