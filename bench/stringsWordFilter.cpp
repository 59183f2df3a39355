#include <benchmark/benchmark.h>

#include <random>

#include "Timing.h"
#include "core/CoreServices.h"
#include "core/strings/WordSearch.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

std::string MakeWord(std::mt19937& random, size_t shortest, size_t longest) {
    // Letters about as often as in chat.
    constexpr std::string_view kLetters = "eeeeeeetttttaaaaaooooiiiinnnnsssshhhrrrddlllccuummwfgypbvkjxqz";
    std::string word(shortest + random() % (longest - shortest + 1), ' ');
    for (char& letter : word) letter = kLetters[random() % kLetters.size()];
    return word;
}

}  // namespace

/// Masking 1 MB of chat against 10,000 words, against one search of the text for each word. Aim: at most 0.05.
static void FilterChat(benchmark::State& state) {
    std::mt19937 random(1);
    DirtyWordsList list;
    while (list.keywords.size() < 10'000) list.keywords.push_back(MakeWord(random, 5, 12));
    std::string chat;
    while (chat.size() < 1 << 20) {
        // One word in a thousand is a listed one.
        chat += random() % 1000 ? MakeWord(random, 1, 9) : list.keywords[random() % list.keywords.size()];
        chat += ' ';
    }
    Runtime::State<CoreServices>().loginIfInChina = [] { return true; };
    WordSearch& filter = WordSearch::Instance();
    filter.StartUp(&list);

    for (auto _ : state) {
        double filtering = 0, searching = 0;
        for (int i = 0; i < 10; ++i) {
            filtering += SecondsOf([&] { benchmark::DoNotOptimize(filter.Filter(chat)); }) / 10;
        }
        searching = SecondsOf([&] {
            for (const std::string& word : list.keywords) benchmark::DoNotOptimize(std::string_view(chat).find(word));
        });
        state.counters["ratio"] = filtering / searching;
        state.counters["filter_ms"] = filtering * 1000;
    }
    Runtime::Reset();
}
BENCHMARK(FilterChat)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
