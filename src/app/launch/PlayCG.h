#pragma once

#include "core/collections/ArrayPool.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// The first component that runs. Starts the device's services, deletes downloads that belong to another version of the
/// game, plays the intro and shows the update screen. Quits with an error if the update screen can't start the game.
/// During the whole run, tells `UpdateTrial` when the player pauses or quits the game.
class PlayCG final : public Component {
public:
    static constexpr const char* kUpdateBundle = "assets/res/prefab/ui2/window/versionupdate/versionupdate.vessand";
    static constexpr const char* kUpdateAsset = "assets/res/prefab/ui2/window/versionupdate/versionupdate.prefab";

    /// Adds `count` arrays of the given size to the shared pool for `T`.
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
