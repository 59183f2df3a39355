#pragma once

#include "engine/scene/Methods.h"
#include "engine/ui/widgets/InputField.h"

namespace Quillory {

// These components count UTF-16 code units and never split a surrogate pair.

/// Shortens a name to a length of 14. Depending on the `SplitType`, some UTF-16 code units count as 2.
class InputFieldCharacterLimit final : public Component {
public:
    /// Selects the UTF-16 code units that count as 2 when the length of the name is measured. For `Unicode`, these are
    /// the code units from U+0100 on. For all other types, these are the non-ASCII ones; `ASCII` also includes the
    /// question mark.
    enum class SplitType { ASCII = 1, GB, Unicode, UTF8 };
    static constexpr int CHARACTER_LIMIT = 14;

    void Check() { input->SetText(GetSplitName(m_SplitType)); }
    /// Returns the name shortened according to `checkType`, or an empty string for an unknown type.
    std::string GetSplitName(SplitType checkType) const;

    Ref<InputField> input;
    SplitType m_SplitType = SplitType::ASCII;

    FIELDS(InputFieldCharacterLimit, input, m_SplitType)
    METHODS(InputFieldCharacterLimit, Check)
};

/// Limits the length of the input field on this object. ASCII characters count as 1, all other code units as 2. Rejects
/// line breaks and characters above U+FFFF. When editing ends, replaces characters that the font can't display.
class InputFieldValidateLimit : public Component {
public:
    /// Called for each typed character. Returns the character, or 0 to reject it.
    static char32_t Validate(const std::string& text, int index, char32_t character);
    void OnValChange(const std::string& text) { WriteWithinLimit(text); }
    virtual void OnEndEdit(const std::string& text) { WriteWithinLimit(Displayable(text)); }

    uint32_t CharacterLimit = 0;

    FIELDS(InputFieldValidateLimit, CharacterLimit)
    METHODS(InputFieldValidateLimit, OnValChange)

protected:
    void Awake() override;
    std::string Displayable(const std::string& text) const;
    /// Writes as much of `text` to the field as fits. Returns whether the text was shortened.
    bool WriteWithinLimit(const std::string& text) const;

    Ref<InputField> inputField;
};

/// An `InputFieldValidateLimit` that also filters out emoji, and shows a tip if the text was too long.
class InputFieldLengthLimit final : public InputFieldValidateLimit {
public:
    /// Replaces each of an emoji's code units with a null character.
    void OnValChange(const std::string& text);
    void OnEndEdit(const std::string& text) override;

    std::string tipKey;

    FIELDS_AND_BASE(InputFieldLengthLimit, InputFieldValidateLimit, tipKey)
    METHODS(InputFieldLengthLimit, OnValChange)
};

/// When editing ends, cleans up a chat message and masks forbidden words.
class ChatWindowTextlimit final : public Component {
public:
    void MsgInputEnd(const std::string& text);

    Ref<InputField> iptMsg;

    FIELDS(ChatWindowTextlimit, iptMsg)

private:
    void Start() override;
};

}  // namespace Quillory
