#pragma once

#include "core/strings/AcAutoMationMaxLegal.h"
#include "engine/content/FieldList.h"

namespace Quillory {

/// Words that are hidden in players' texts, regardless of case and of punctuation between the letters.
struct DirtyWordsList {
    std::vector<std::string> keywords;
    /// Number of tree nodes that the words need, as calculated by the list's author. Unused: memory grows as needed.
    int32_t bufferSize = 0;

    FIELDS(DirtyWordsList, keywords, bufferSize)
};

/// Hides listed words in players' texts, even inside other words and across spaces and punctuation. Only active if the
/// player logged in from mainland China.
class WordSearch {
public:
    static WordSearch& Instance();

    /// Whether the filter is active.
    bool bOpenCheckDirty() const;
    /// Builds the filter from a list of words. If the list is null, logs an error, and nothing will be filtered.
    void StartUp(const DirtyWordsList* text);
    /// Builds the filter from the list that `StartUp` received, and drops the list. Another call leaves the filter
    /// empty.
    void BuildAcMation();
    /// Replaces each UTF-16 unit of a listed word with '*'. Ignores `replacechar`.
    std::string Filter(const std::string& str, std::string_view replacechar = "*") const;
    bool CheckDirty(const std::string& str) const;
    void Shutdown() { mMation.reset(); }

private:
    /// Returns the text with listed words hidden, or nullopt if it contains none.
    std::optional<std::string> Mask(const std::string& str) const;

    std::vector<std::string> mKeyDict;
    std::optional<AcAutoMationMaxLegal> mMation;
};

}  // namespace Quillory
