#include <cstdio>

#include "Packer.h"
#include "core/Settings.h"
#include "engine/base/Console.h"
#include "engine/base/Error.h"

namespace {

constexpr const char* kHelp =
    "usage: packer [--platform NAME] [--update] TARGET CONTENT...\n"
    "Packs the content folders into TARGET, the data folder of the installed game. If several folders\n"
    "contain the same file, the one in the last folder is used. Packs only what has changed.\n"
    "  --platform NAME  platform of the game, such as iOS (default: Android)\n"
    "  --update         creates the bundles for an update archive, which aren't grouped into packs\n";

}  // namespace

int main(int count, char** arguments) {
    using namespace Quillory;
    std::vector<std::string> words(arguments + 1, arguments + count);
    Settings::ReadEnvironment();
    if (words.size() >= 2 && words[0] == "--platform") {
        Settings::Set("platform", words[1]);
        words.erase(words.begin(), words.begin() + 2);
    }
    const bool isUpdate = !words.empty() && words[0] == "--update";
    if (isUpdate) words.erase(words.begin());
    if (words.size() < 2 || words[0].starts_with("-")) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    try {
        const PackReport report = Pack({{words.begin() + 1, words.end()}, words[0], isUpdate});
        for (const std::string& note : report.notes) std::fprintf(stderr, "%s\n", Console::Plain(note).c_str());
        std::printf("Packed %d of %d bundles\n", report.changed, report.bundles);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", Console::Plain(error.what()).c_str());
        return 1;
    }
}
