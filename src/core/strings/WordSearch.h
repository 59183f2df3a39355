#pragma once

#include "core/strings/AcAutoMationMaxLegal.h"
#include "engine/content/FieldList.h"

namespace Quillory {

/// The words that players' texts must not show, in any case and with any signs between.
struct DirtyWordsList {
    std::vector<std::string> keywords;
    /// How many nodes the list's maker counted. Memory grows with the words, whatever stands here.
    int32_t bufferSize = 0;

    FIELDS(DirtyWordsList, keywords, bufferSize)
};

/// The filter for listed words in players' texts. It finds them anywhere, also inside other words, and across spaces
/// and signs. It works only while the channel reports a login from where such a filter is asked for.
class WordSearch {
public:
    static WordSearch& Instance();

    /// Whether texts are filtered now; asked anew each time.
    bool bOpenCheckDirty() const;
    /// Takes the list of words. Without a list the filter lets everything pass.
    void StartUp(const DirtyWordsList* text);
    /// Replaces the words by those of the list that `StartUp` took; none after the first time.
    void BuildAcMation();
    /// The text with '*' for every unit of a listed word, whatever the second argument says.
    std::string Filter(const std::string& str, std::string_view replacechar = "*") const;
    bool CheckDirty(const std::string& str) const;
    void Shutdown() { mMation.reset(); }

private:
    /// The text with its listed words hidden; none when no listed word is in it.
    std::optional<std::string> Mask(const std::string& str) const;

    std::vector<std::string> mKeyDict;
    std::optional<AcAutoMationMaxLegal> mMation;
};

}  // namespace Quillory
