#include "engine/render/FullScreenVideo.h"

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

class NoVideo final : public RoutineStep {
    bool Done() override { return true; }
};

}  // namespace

std::shared_ptr<RoutineStep> FullScreenVideo::Play(const std::string& file) {
    const auto& player = Runtime::State<FullScreenVideo>().player;
    std::shared_ptr<RoutineStep> video = player ? player(file) : nullptr;
    return video ? video : std::make_shared<NoVideo>();
}

}  // namespace Quillory
