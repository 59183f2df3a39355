#pragma once

#include <map>

#include "assets/pools/PoolHandle.h"
#include "battle/match/map/MapData.h"
#include "core/managers/Singleton.h"

namespace Quillory {

class AssetBundle;

/// On large maps, only shows the objects in the 3 by 3 cells around the camera, and takes them from the asset pools.
/// Does nothing until the data of a map has been loaded.
class MapManager final : public Singleton<MapManager> {
public:
    /// Edge length of a cell in metres.
    static constexpr int32_t S_MAP_SPLIT_SIZE = 60;
    /// Corner of the first cell.
    static constexpr Vector3 S_MAP_SPLIT_START_POS{-180, 0, -180};

    std::optional<ColliderTransform> MapColliders;
    /// Types of objects that the map uses, by ID.
    std::map<int32_t, MapItemInfo> MapPrefabInfoDic;

    /// Loads the data of a map and unloads the previous one. Malformed files are reported as errors and skipped.
    void LoadFromAssetBundle(const std::string& sceneName);
    /// Sets the position around which cells are shown. Called each frame with the camera's position.
    void SetPlayerPos(const Vector3& position);
    void UnloadAllMapItem() { mMapItemDic.clear(); }

private:
    /// Objects of a visible cell.
    using MapItem = std::vector<PooledObject>;

    /// Reads one of the map's files. Its name determines what it contains.
    void ReadFile(AssetBundle& bundle, const std::string& name);
    /// Reads the types of objects that the cells refer to.
    void ReadObjectTypes(AssetBundle& bundle, const std::string& name);
    /// Reads the objects of a cell. `x` and `z` are the cell's numbers as in the file's name.
    void ReadCell(std::string_view x, std::string_view z, std::string_view bytes);
    /// Called when the camera has moved to another cell. Hides the cells that are no longer around it, and shows the
    /// new ones.
    void OnChangeSplit();
    /// Shows the objects of a cell. Does nothing if the cell is already visible, or if the map has no such cell.
    void LoadMapItem(int32_t idxX, int32_t idxZ);

    bool mInited = false;
    /// The cell that contains the camera.
    int32_t mIdxX = -1;
    int32_t mIdxZ = -1;
    Ref<Transform> mPrefabParent;
    /// All cells of the map. The key is x * 100 + z.
    std::map<int32_t, MapSplitInfo> mMapSplitInfoDic;
    /// The visible cells, with the same keys as `mMapSplitInfoDic`.
    std::map<int32_t, MapItem> mMapItemDic;
};

}  // namespace Quillory
