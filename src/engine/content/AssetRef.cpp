#include "engine/content/AssetRef.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct AssetPathState {
    AssetPaths::Loader loader;
    std::map<std::pair<std::string, std::string_view>, std::shared_ptr<AssetObject>> madeInCode;
};

}  // namespace

void AssetPaths::SetLoader(const Loader& loader) {
    Runtime::State<AssetPathState>().loader = loader;
}

void AssetPaths::Put(const std::string& path, const AssetClass& type, std::shared_ptr<void> asset) {
    Runtime::State<AssetPathState>().madeInCode[{path, type.kind}] =
        std::make_shared<AssetObject>(type, std::move(asset), path);
}

std::shared_ptr<void> AssetPaths::Load(const std::string& path, const AssetClass& type) {
    const AssetPathState& state = Runtime::State<AssetPathState>();
    const auto made = state.madeInCode.find({path, type.kind});
    if (made != state.madeInCode.end() && &made->second->Class() == &type) return made->second->Value();
    return state.loader.CallOr(nullptr, path, type);
}

void AssetPaths::ReportMissing(const std::string& path, std::string_view kind) {
    Debug::LogError("No {0} asset {1}", kind, path);
}

}  // namespace Quillory
