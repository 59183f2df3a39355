#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace Quillory {

namespace {

/// The folders of a layer, first layer first. A file includes its own layer and those before it.
const std::vector<std::vector<std::string>> kLayers = {
    {"engine/"},
    {"core/"},
    {"protocol/"},
    {"net/", "assets/", "platform/", "ui/framework/"},
    {"ecs/", "battle/", "actions/", "render/"},
    {"ui/hud/", "ui/battleinfo/", "ui/pve/"},
    {"script/", "devtools/", "app/"},
};

/// Inside a layer: folders that must not include one which includes them.
const std::pair<const char*, const char*> kOneWay[] = {{"ecs/", "battle/"}, {"platform/telemetry/", "assets/"}};

int LayerOf(const std::string& path) {
    for (size_t layer = 0; layer < kLayers.size(); ++layer) {
        for (const std::string& folder : kLayers[layer]) {
            if (path.starts_with(folder)) return static_cast<int>(layer);
        }
    }
    return -1;
}

}  // namespace

TEST(Includes, PointToTheOwnLayerOrAnEarlierOne) {
    ASSERT_TRUE(std::filesystem::exists("src/engine")) << "run from the project's root";
    int seen = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        const std::string path = file.path().lexically_relative("src");
        if (!path.ends_with(".h") && !path.ends_with(".cpp")) continue;
        EXPECT_GE(LayerOf(path), 0) << path << " lies in no layer's folder";
        std::ifstream in(file.path());
        for (std::string line; std::getline(in, line);) {
            if (!line.starts_with("#include \"")) continue;
            const std::string target = line.substr(10, line.find('"', 10) - 10);
            const int layer = LayerOf(target);
            EXPECT_LE(layer, LayerOf(path)) << path << " includes " << target;
            for (const auto& [lower, upper] : kOneWay) {
                EXPECT_FALSE(path.starts_with(lower) && target.starts_with(upper)) << path << " includes " << target;
            }
            ++seen;
        }
    }
    EXPECT_GT(seen, 0);
}

}  // namespace Quillory
