#include "engine/render/FullScreenVideo.h"

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

class NoVideo final : public AsyncOperation {
    bool Done() override { return true; }
};

}  // namespace

std::shared_ptr<AsyncOperation> FullScreenVideo::Play(const std::string& file) {
    const auto video = Runtime::State<FullScreenVideo>().player.CallOr(nullptr, file);
    return video ? video : std::make_shared<NoVideo>();
}

}  // namespace Quillory
