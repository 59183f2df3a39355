#include <benchmark/benchmark.h>

#include <random>

#include "Timing.h"
#include "core/CoreServices.h"
#include "core/strings/WordSearch.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

std::string MakeWord(std::mt19937& random, size_t shortest, size_t longest) {
    // Each letter is about as frequent as in chat.
    constexpr std::string_view kLetters = "eeeeeeetttttaaaaaooooiiiinnnnsssshhhrrrddlllccuummwfgypbvkjxqz";
    std::string word(shortest + random() % (longest - shortest + 1), ' ');
    for (char& letter : word) letter = kLetters[random() % kLetters.size()];
    return word;
}

/// Finds all words in a single pass. Supports only lower-case letters; any other character ends a word.
class PlainAutomaton {
public:
    explicit PlainAutomaton(const std::vector<std::string>& words) {
        // Build a tree of all words. Each node stands for the letters on the way from the root to this node.
        for (const std::string& word : words) {
            int at = 0;
            for (const char letter : word) {
                int& next = mNodes[at].next[letter - 'a'];
                if (next == 0) next = int(mNodes.size());
                at = next;
                if (at == int(mNodes.size())) mNodes.emplace_back();
            }
            mNodes[at].length = word.size();
        }

        // Where a node has no child for a letter, a shorter ending of the text may still be the beginning of a word.
        // Continue at the node for this ending. Visit the nodes level by level, because those for shorter endings must
        // be complete.
        std::vector<int> order{0};
        for (size_t i = 0; i < order.size(); ++i) {
            const int index = order[i];
            const Node node = mNodes[index];
            for (int letter = 0; letter < 26; ++letter) {
                const int child = node.next[letter];
                const int fallback = index == 0 ? 0 : mNodes[node.shorter].next[letter];
                if (child == 0) {
                    mNodes[index].next[letter] = fallback;
                    continue;
                }
                mNodes[child].shorter = fallback;
                mNodes[child].length = std::max(mNodes[child].length, mNodes[fallback].length);
                order.push_back(child);
            }
        }
    }

    std::string Mask(std::string text) const {
        int at = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const unsigned letter = text[i] - 'a';
            at = letter < 26 ? mNodes[at].next[letter] : 0;
            if (const size_t length = mNodes[at].length) mFound.push_back({i + 1 - length, length});
        }
        for (const auto& [start, length] : mFound) std::fill_n(text.begin() + start, length, '*');
        mFound.clear();
        return text;
    }

private:
    struct Node {
        /// For each letter, the node at which to continue.
        std::array<int, 26> next{};
        /// The node for the longest proper ending of this node's letters that is the beginning of a word.
        int shorter = 0;
        /// Length of the longest word that ends here; 0 if there is none.
        size_t length = 0;
    };

    std::vector<Node> mNodes{1};
    /// Start and length of each word that was found.
    mutable std::vector<std::pair<size_t, size_t>> mFound;
};

}  // namespace

/// Compares masking 10,000 banned words in 1 MB of chat to a plain automaton that supports only lower-case letters.
/// Target: at most 5 times as long.
static void FilterChat(benchmark::State& state) {
    std::mt19937 random(1);
    DirtyWordsList list;
    while (list.keywords.size() < 10'000) list.keywords.push_back(MakeWord(random, 5, 12));
    std::string chat;
    while (chat.size() < 1 << 20) {
        // One word in a thousand is banned.
        chat += random() % 1000 ? MakeWord(random, 1, 9) : list.keywords[random() % list.keywords.size()];
        chat += ' ';
    }
    Runtime::State<CoreServices>().loginIfInChina = [] { return true; };
    WordSearch& filter = WordSearch::Instance();
    filter.StartUp(&list);
    const PlainAutomaton plain(list.keywords);

    for (auto _ : state) {
        const double filtering = SecondsOf([&] { benchmark::DoNotOptimize(filter.Filter(chat)); }, 20);
        state.counters["ratio"] = filtering / SecondsOf([&] { benchmark::DoNotOptimize(plain.Mask(chat)); }, 20);
    }
    Runtime::Reset();
}
BENCHMARK(FilterChat)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
