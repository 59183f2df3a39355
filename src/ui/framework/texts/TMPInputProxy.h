#pragma once

#include "engine/ui/widgets/InputField.h"
#include "ui/framework/texts/TMPTextProxyBase.h"

namespace Quillory {

/// Connects an input field to the pooled labels that show its text and its placeholder.
class TMPInputProxy final : public Component {
public:
    Ref<TMPTextProxyBase> m_kInputTextProxy;
    Ref<InputField> m_kInput;
    Ref<TMPTextProxyBase> m_kInputPlaceHolder;

    FIELDS(TMPInputProxy, m_kInputTextProxy, m_kInput, m_kInputPlaceHolder)

    void UpdateTextRef();
    void RemoveTextRef();
};

}  // namespace Quillory
