#include "battle/match/map/MapManager.h"

#include "assets/Bundles.h"
#include "assets/bundle/AssetBundle.h"
#include "assets/bundle/TextAsset.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "core/strings/ParseNumber.h"
#include "engine/math/Numbers.h"

namespace Quillory {

/// Maximum number of cells in each direction.
static constexpr int32_t kCellsInARow = 100;

/// Returns the key of a cell in `mMapSplitInfoDic` and `mMapItemDic`.
static int32_t KeyOfCell(int32_t x, int32_t z) {
    return x * kCellsInARow + z;
}

/// Returns x and z of the cell with this key.
static std::pair<int32_t, int32_t> CellOfKey(int32_t key) {
    return {key / kCellsInARow, key % kCellsInARow};
}

void MapManager::LoadFromAssetBundle(const std::string& sceneName) {
    *this = {};
    if (const SceneObject* parent = SceneObject::Find("MeshRender")) mPrefabParent = &parent->GetTransform();
    const auto bundle = Bundles::Load(Format("assets/res/data/map/{0}.vessa", LowerCase(sceneName)));
    if (!bundle) return;
    if (AssetBundle* files = bundle->assetBundle()) {
        for (const std::string& name : files->AssetNames()) {
            try {
                ReadFile(*files, name);
            } catch (const Error& error) {
                Debug::LogError("Skipped the map file {0}: {1}", name, error.what());
            }
        }
        mInited = true;
    }
    Bundles::Release(bundle);
}

/// The names of the files:
/// - "map_3_12.bytes", or any other binary file whose name has three parts: the cell with x = 3 and z = 12
/// - any other binary file: the colliders of the whole map
/// - any other file: the types of objects that the cells refer to
void MapManager::ReadFile(AssetBundle& bundle, const std::string& name) {
    constexpr std::string_view kBinary = ".bytes";
    if (!name.ends_with(kBinary)) return ReadObjectTypes(bundle, name);

    const std::string_view bytes = need(bundle.LoadAsset<TextAsset>(name), "its bytes").Bytes();
    const std::string_view path = std::string_view(name).substr(0, name.size() - kBinary.size());
    const auto parts = SplitFields(path.substr(path.rfind('/') + 1), '_');
    const bool isCell = parts.size() == 3;
    if (isCell) ReadCell(parts[1], parts[2], bytes);
    else MapColliders = ReadColliderTransform(bytes);
}

void MapManager::ReadObjectTypes(AssetBundle& bundle, const std::string& name) {
    const auto* table = bundle.LoadAsset<MapItemInfos>(name);
    if (!table) return;
    for (const MapItemInfo& row : table->_infoList) {
        // Objects of a type with a maximum of 0 aren't shown.
        if (row.MaxCount_ != 0) MapPrefabInfoDic[row._iID] = row;
    }
}

void MapManager::ReadCell(std::string_view x, std::string_view z, std::string_view bytes) {
    const int32_t cellX = ParseInteger<int32_t>(x).value_or(-1), cellZ = ParseInteger<int32_t>(z).value_or(-1);
    if (std::min(cellX, cellZ) < 0 || std::max(cellX, cellZ) >= kCellsInARow)
        throw Error("its name doesn't contain a valid cell");
    const bool isNew = mMapSplitInfoDic.try_emplace(KeyOfCell(cellX, cellZ), ReadMapSplitInfo(bytes)).second;
    if (!isNew) throw Error("another file contains the same cell");
}

void MapManager::SetPlayerPos(const Vector3& position) {
    if (!mInited) return;
    // Outside the map, the exact index doesn't matter. Limit it, but leave enough distance to the first and last cells,
    // so that they don't count as neighbours.
    const auto indexOf = [](float distance) {
        return std::clamp(ToInt(distance / S_MAP_SPLIT_SIZE), -kCellsInARow, 2 * kCellsInARow);
    };
    const int32_t x = indexOf(position.x - S_MAP_SPLIT_START_POS.x), z = indexOf(position.z - S_MAP_SPLIT_START_POS.z);
    if (x == mIdxX && z == mIdxZ) return;
    mIdxX = x;
    mIdxZ = z;
    OnChangeSplit();
}

void MapManager::OnChangeSplit() {
    // Destroying the `PooledObject`s of a cell returns its objects to their pools, which hides them.
    std::erase_if(mMapItemDic, [this](const auto& cell) {
        const auto [x, z] = CellOfKey(cell.first);
        return std::abs(x - mIdxX) > 1 || std::abs(z - mIdxZ) > 1;
    });
    for (int32_t z = mIdxZ - 1; z <= mIdxZ + 1; ++z) {
        for (int32_t x = mIdxX - 1; x <= mIdxX + 1; ++x) LoadMapItem(x, z);
    }
    // Only the meshes of the first visible cells are combined. Later calls have no effect.
    if (auto* scene = GetSceneComponent<SceneComponent>())
        scene->CombineMesh(/*reCombined=*/false, /*bStripVertex=*/false);
}

void MapManager::LoadMapItem(int32_t idxX, int32_t idxZ) {
    // If z is outside the map, the key can be that of another cell. If x is too large, there is no cell with this key.
    if (idxX < 0 || idxZ < 0 || idxZ >= kCellsInARow) return;
    const auto cell = mMapSplitInfoDic.find(KeyOfCell(idxX, idxZ));
    if (cell == mMapSplitInfoDic.end() || mMapItemDic.contains(cell->first)) return;
    MapItem& item = mMapItemDic[cell->first];
    for (const MapObjectInfo& info : cell->second.objList) {
        const auto row = MapPrefabInfoDic.find(info.prefabIndex);
        if (row == MapPrefabInfoDic.end()) continue;
        PooledObject object(row->second.Path_);
        if (!object) continue;
        Transform& transform = object->GetTransform();
        transform.SetParent(mPrefabParent.Get());
        transform.SetPositionAndRotation(info.position, Quaternion::Euler(info.rotation));
        transform.SetLocalScale(info.scale);
        item.push_back(std::move(object));
    }
}

}  // namespace Quillory
