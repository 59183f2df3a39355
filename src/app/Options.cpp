#include "app/Options.h"

#include "core/Settings.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

constexpr const char* kHelp = R"(Usage: ./run [OPTIONS]

  --headless         run without a window
  --size WxH         size of the window (default: 1280x720)
  --screenshot FILE  save the last frame as a PNG file; works without a display, too
  --content DIR      add the content files in DIR; a file replaces the sample game's file with the same path
  --check-content    list all errors in the content instead of starting the game; exit code 1 if there are any
  --data DIR         folder for downloads and saved data; it must not contain any other files
  --frames N         quit after N frames
  --fast             run as fast as possible, without waiting between frames
  --set NAME=VALUE   change a setting (see below)
  -h, --help         show this help

Settings:
)";

constexpr const char* kHelpOnKeys = R"(
You can also change a setting with an environment variable: {0} changes {1}, for example.
Use this for secret keys, because other users of the computer can see the command line.
)";

constexpr std::string_view kOptionsWithValue[] = {"--data", "--installed", "--frames",
                                                  "--set",  "--size",      "--screenshot"};

std::string Help() {
    std::string text = kHelp;
    for (const Settings::Entry& setting : Settings::All()) {
        // Align the descriptions. After a name that is too long, keep two spaces.
        const size_t padding = 20 - std::min<size_t>(setting.name.size(), 18);
        text += Format("  {0}{1}{2}", setting.name, std::string(padding, ' '), setting.help);
        text += setting.default_.empty() ? "\n" : Format(" (default: {0})\n", setting.default_);
    }
    return text + Format(kHelpOnKeys, Settings::EnvironmentVariableOf("cipher-key"), "cipher-key");
}

Options Reject(const std::string& why) {
    Options options;
    options.message = why + "\nSee ./run --help\n";
    options.exitCode = 2;
    return options;
}

/// Stores the value of an option that is listed in `kOptionsWithValue`. Returns an error message if the value is
/// invalid, otherwise an empty string.
std::string StoreValue(Options& options, std::string_view name, std::string_view value) {
    if (name == "--data") {
        options.data = value;
    } else if (name == "--installed") {
        options.installed = value;
    } else if (name == "--screenshot") {
        options.screenshot = value;
    } else if (name == "--size") {
        const auto size = Options::ParseSize(value);
        if (!size) return Format("--size needs WxH, each from 16 to 8192, not {0}", value);
        options.size = *size;
    } else if (name == "--frames") {
        options.frames = ParseInteger<int>(value).value_or(0);
        if (options.frames < 1) return Format("--frames needs a number above 0, not {0}", value);
    } else if (name == "--set") {
        const size_t equals = value.find('=');
        if (equals == value.npos) return Format("--set needs NAME=VALUE, not {0}", value);
        const std::string_view setting = value.substr(0, equals);
        const bool exists = Settings::Set(setting, std::string(value.substr(equals + 1)));
        if (!exists) return Format("Unknown setting {0}", setting);
    }
    return {};
}

}  // namespace

std::optional<Resolution> Options::ParseSize(std::string_view text) {
    const size_t cross = text.find('x');
    if (cross == text.npos) return std::nullopt;
    const int width = ParseInteger<int>(text.substr(0, cross)).value_or(0);
    const int height = ParseInteger<int>(text.substr(cross + 1)).value_or(0);
    if (std::min(width, height) < 16 || std::max(width, height) > 8192) return std::nullopt;
    return Resolution{width, height};
}

Options Options::Parse(int count, const char* const* arguments) {
    Options options;
    Settings::ReadEnvironment();
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        if (name == "--headless") {
            options.headless = true;
        } else if (name == "--check-content") {
            options.checkContent = true;
        } else if (name == "--fast") {
            options.fast = true;
        } else if (name == "--help" || name == "-h") {
            options.message = Help();
            return options;
        } else {
            const bool takesValue = std::ranges::find(kOptionsWithValue, name) != std::end(kOptionsWithValue);
            if (!takesValue) return Reject(Format("Unknown option {0}", name));
            ++i;
            if (i == count) return Reject(Format("{0} needs a value", name));
            const std::string error = StoreValue(options, name, arguments[i]);
            if (!error.empty()) return Reject(error);
        }
    }
    return options;
}

}  // namespace Quillory
