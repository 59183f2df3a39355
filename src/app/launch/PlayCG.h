#pragma once

#include "core/collections/ArrayPool.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// The first thing that runs: starts the services, clears what an older installation downloaded, plays the intro and
/// shows the update screen. Then it watches that the content carries the start on to the launcher, and for the whole
/// run whether the player leaves.
class PlayCG final : public Component {
public:
    static constexpr const char* kUpdateBundle = "assets/res/prefab/ui2/window/versionupdate/versionupdate.vessand";
    static constexpr const char* kUpdateAsset = "assets/res/prefab/ui2/window/versionupdate/versionupdate.prefab";

    /// Fills the shared pool of an element type with arrays of this length.
    template <class T>
    static void _initForBucket(int32_t size, int32_t count) {
        SmallArrayPool<T>& pool = need(ArrayPool<T>::Shared(), "array pool");
        std::vector<std::vector<T>> rented;
        for (int32_t i = 0; i < count; ++i) rented.push_back(pool.Rent(size));
        for (std::vector<T>& array : rented) pool.Return(std::move(array));
    }

protected:
    void Start() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    Routine PlayMovice();
    Routine clearPersistentData();
    void ShowUpdate();

    RoutineHandle mBoot;
};

}  // namespace Quillory
