#pragma once

#include "core/strings/AcAutoMationMaxLegal.h"
#include "engine/content/FieldList.h"

namespace Quillory {

/// Words that are banned from text written by players, regardless of case and of punctuation between the letters.
struct DirtyWordsList {
    std::vector<std::string> keywords;
    /// Number of tree nodes needed for the words, as calculated by the list's author. Unused: memory grows as needed.
    int32_t bufferSize = 0;

    FIELDS(DirtyWordsList, keywords, bufferSize)
};

/// Masks banned words in text written by players, even inside other words and across spaces and punctuation. Only
/// active if the player logged in from mainland China.
class WordSearch {
public:
    static WordSearch& Instance();

    /// Whether the filter is active.
    bool bOpenCheckDirty() const;
    /// Builds the filter from a list of banned words. If the list is null, logs an error; nothing is then filtered.
    void StartUp(const DirtyWordsList* text);
    /// Builds the filter from the list passed to `StartUp`, and then deletes the list. Calling this again results in an
    /// empty filter.
    void BuildAcMation();
    /// Replaces each UTF-16 unit of a banned word with '*'. Ignores `replacechar`.
    std::string Filter(const std::string& str, std::string_view replacechar = "*") const;
    bool CheckDirty(const std::string& str) const;
    void Shutdown() { mAutomaton.reset(); }

private:
    /// Returns the text with banned words masked, or nullopt if it contains none.
    std::optional<std::string> Mask(const std::string& str) const;

    std::vector<std::string> mKeyDict;
    std::optional<AcAutoMationMaxLegal> mAutomaton;
};

}  // namespace Quillory
