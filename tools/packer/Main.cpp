#include <cstdio>

#include "Packer.h"
#include "core/settings/Settings.h"
#include "engine/base/Error.h"

namespace {

constexpr const char* kHelp =
    "usage: packer [--platform NAME] TARGET CONTENT...\n"
    "Packs content folders into the program's folder of installed data. Files of a later folder\n"
    "stand in for those of an earlier one. Packs only what changed.\n";

}  // namespace

int main(int count, char** arguments) {
    using namespace Quillory;
    std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.size() >= 2 && words[0] == "--platform") {
        Settings::Set("platform", words[1]);
        words.erase(words.begin(), words.begin() + 2);
    }
    if (words.size() < 2 || words[0].starts_with("-")) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    try {
        const PackReport report = Pack({{words.begin() + 1, words.end()}, words[0]});
        for (const std::string& note : report.notes) std::fprintf(stderr, "%s\n", note.c_str());
        std::printf("Packed %d of %d bundles\n", report.changed, report.bundles);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
