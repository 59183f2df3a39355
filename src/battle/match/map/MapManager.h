#pragma once

#include <map>

#include "assets/pools/Loan.h"
#include "battle/match/map/MapData.h"
#include "core/managers/Singleton.h"

namespace Quillory {

class AssetBundle;

/// Shows the objects of a wide map only in the 3 by 3 cells around the camera, out of the pools. It rests until a
/// map's data has been loaded.
class MapManager final : public Singleton<MapManager> {
public:
    /// The edge of a cell in metres, and the corner of the first one.
    static constexpr int32_t S_MAP_SPLIT_SIZE = 60;
    static constexpr Vector3 S_MAP_SPLIT_START_POS{-180, 0, -180};

    std::optional<ColliderTransform> MapColliders;
    /// The rows that are used, by their ids.
    std::map<int32_t, MapItemInfo> MapPrefabInfoDic;

    /// Loads a map in place of the last one. A broken file is an error line and left out.
    void LoadFromAssetBundle(const std::string& sceneName);
    /// Tells where the camera is; each frame.
    void SetPlayerPos(const Vector3& position);
    void UnloadAllMapItem() { mMapItemDic.clear(); }

private:
    /// The objects of a cell that is shown.
    using MapItem = std::vector<LentObject>;

    void ReadFile(AssetBundle& bundle, const std::string& name);
    void OnChangeSplit();
    void LoadMapItem(int32_t idxX, int32_t idxZ);

    bool mInited = false;
    int32_t mIdxX = -1;
    int32_t mIdxZ = -1;
    Ref<Transform> mPrefabParent;
    /// The cells of the map, and those that are shown, by x times 100, plus z.
    std::map<int32_t, MapSplitInfo> mMapSplitInfoDic;
    std::map<int32_t, MapItem> mMapItemDic;
};

}  // namespace Quillory
