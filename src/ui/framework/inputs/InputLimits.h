#pragma once

#include "engine/scene/Methods.h"
#include "engine/ui/widgets/InputField.h"

namespace Quillory {

// All of these count UTF-16 units, and never cut between the two of a pair.

/// Keeps a name within a weight of 14; a unit weighs 1 or 2.
class InputFieldCharacterLimit final : public Component {
public:
    /// How units are weighed: `Unicode` counts 2 from U+0100 on, the others for all but ASCII, `ASCII` for "?" too.
    enum class SplitType { ASCII = 1, GB, Unicode, UTF8 };
    static constexpr int CHARACTER_LIMIT = 14;

    void Check() { input->SetText(GetSplitName(m_SplitType)); }
    /// What a rule leaves of the name; empty for a rule that there is not.
    std::string GetSplitName(SplitType checkType) const;

    Ref<InputField> input;
    SplitType m_SplitType = SplitType::ASCII;

    FIELDS(InputFieldCharacterLimit, input, m_SplitType)
    METHODS(InputFieldCharacterLimit, Check)
};

/// Keeps the field beside it within a budget, of which ASCII takes 1 and every other unit 2. It refuses line breaks and
/// characters beyond the basic plane, and replaces what the font lacks when the editing ends.
class InputFieldValidateLimit : public Component {
public:
    static char32_t Validate(const std::string& text, int index, char32_t character);
    void OnValChange(const std::string& text) { Cut(text); }
    virtual void OnEndEdit(const std::string& text) { Cut(Displayable(text)); }

    uint32_t CharacterLimit = 0;

    FIELDS(InputFieldValidateLimit, CharacterLimit)
    METHODS(InputFieldValidateLimit, OnValChange)

protected:
    void Awake() override;
    std::string Displayable(const std::string& text) const;
    /// Writes what fits into the field; true when that is not all.
    bool Cut(const std::string& text) const;

    Ref<InputField> inputField;
};

/// An `InputFieldValidateLimit` with a tip when the text was too long, and a filter for emoji.
class InputFieldLengthLimit final : public InputFieldValidateLimit {
public:
    /// Replaces each unit of an emoji by one of code 0.
    void OnValChange(const std::string& text);
    void OnEndEdit(const std::string& text) override;

    std::string tipKey;

    FIELDS_AND_BASE(InputFieldLengthLimit, InputFieldValidateLimit, tipKey)
    METHODS(InputFieldLengthLimit, OnValChange)
};

/// Cleans a chat message when its editing ends.
class ChatWindowTextlimit final : public Component {
public:
    void MsgInputEnd(const std::string& text);

    Ref<InputField> iptMsg;

    FIELDS(ChatWindowTextlimit, iptMsg)

private:
    void Start() override;
};

}  // namespace Quillory
