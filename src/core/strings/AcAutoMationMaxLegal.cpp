#include "core/strings/AcAutoMationMaxLegal.h"

namespace Quillory {

uint32_t AcAutoMationMaxLegal::AddNode() {
    mNext.emplace_back().fill(kNone);
    mLongest.push_back(0);
    return static_cast<uint32_t>(mNext.size() - 1);
}

void AcAutoMationMaxLegal::InsertLegalString(std::u16string_view legalString) {
    if (legalString.empty() || legalString.size() > UINT16_MAX) return;
    uint32_t node = 0;
    for (const char16_t unit : legalString) {
        for (int shift = 12; shift >= 0; shift -= 4) {
            const int part = unit >> shift & 15;
            if (mNext[node][part] == kNone) {
                const uint32_t added = AddNode();
                mNext[node][part] = added;
            }
            node = mNext[node][part];
        }
    }
    mLongest[node] = static_cast<uint16_t>(legalString.size());
}

void AcAutoMationMaxLegal::InitFail() {
    // The node of the longest ending of a node's text that is in the tree too. It lies nearer to the root, so it is
    // complete when the breadth-first walk needs it.
    std::vector<uint32_t> fail(mNext.size(), 0);
    std::vector<uint32_t> queue = {0};
    queue.reserve(mNext.size());
    for (size_t i = 0; i < queue.size(); ++i) {
        const uint32_t node = queue[i];
        mLongest[node] = std::max(mLongest[node], mLongest[fail[node]]);
        for (int part = 0; part < 16; ++part) {
            uint32_t& next = mNext[node][part];
            const uint32_t shorter = node == 0 ? 0 : mNext[fail[node]][part];
            if (next == kNone) {
                next = shorter;
            } else {
                fail[next] = shorter;
                queue.push_back(next);
            }
        }
    }
}

void AcAutoMationMaxLegal::Query(std::u16string_view checkString, std::vector<uint16_t>& ansString) const {
    ansString.resize(checkString.size());
    uint32_t node = 0;
    for (size_t i = 0; i < checkString.size(); ++i) {
        const char16_t unit = checkString[i];
        node = mNext[mNext[mNext[mNext[node][unit >> 12]][unit >> 8 & 15]][unit >> 4 & 15]][unit & 15];
        ansString[i] = mLongest[node];
    }
}

}  // namespace Quillory
