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
        std::vector<int> order{0};
        for (size_t i = 0; i < order.size(); ++i) {
            const Node node = mNodes[order[i]];
            for (int letter = 0; letter < 26; ++letter) {
                const int elsewhere = order[i] ? mNodes[node.shorter].next[letter] : 0, next = node.next[letter];
                if (next == 0) {
                    mNodes[order[i]].next[letter] = elsewhere;
                    continue;
                }
                mNodes[next].shorter = elsewhere;
                mNodes[next].length = std::max(mNodes[next].length, mNodes[elsewhere].length);
                order.push_back(next);
            }
        }
    }

    std::string Mask(std::string text) const {
        int at = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const unsigned letter = text[i] - 'a';
            at = letter < 26 ? mNodes[at].next[letter] : 0;
            if (const size_t length = mNodes[at].length) mEnds.push_back({i + 1 - length, length});
        }
        for (const auto& [start, length] : mEnds) std::fill_n(text.begin() + start, length, '*');
        mEnds.clear();
        return text;
    }

private:
    struct Node {
        std::array<int, 26> next{};
        int shorter = 0;
        size_t length = 0;
    };

    std::vector<Node> mNodes{1};
    mutable std::vector<std::pair<size_t, size_t>> mEnds;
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
