#include "core/lua/ScriptExport.h"
#include "core/lua/ScriptValue.h"
#include "core/util/Conversions.h"
#include "core/util/Fixed64.h"
#include "core/util/Geometry.h"
#include "core/util/Hashes.h"
#include "core/util/Lists.h"
#include "core/util/Logs.h"
#include "core/util/Paths.h"
#include "core/util/SceneObjects.h"
#include "core/util/StoredTexts.h"
#include "core/util/Texts.h"
#include "core/util/Times.h"
#include "core/util/WebRequests.h"
#include "core/util/WholeFiles.h"
#include "engine/math/Numbers.h"

// The part of `Util` that the core brings.

namespace Quillory::Util {

SCRIPT_TABLE(Util) {
    exports.Function<&Log>();
    exports.Function<&Log_Dev>();
    exports.Function<&LogWarning>();
    exports.Function<&LogError>();
    exports.Function<&EnableLogger>();

    exports.Function<&GetFilePath>();
    exports.Function<&AppContentPath>();
    exports.Function<&StreamingAssetsPath>();
    exports.Function<&GetResourcePath>();
    exports.Function<&GetAssetPath>();
    exports.Function<&GetResReactivePath>();
    exports.Function<&GetFileNameWithoutExtension>();
    exports.Function<&PathSeparator>();
    exports.Function<&CreateRoutine>();
    exports.Function<&GetAllFiles>();

    exports.Function<&ReadAllBytes>();
    exports.Function<&WriteAllBytes>();
    exports.Function<&ReadAllText>();
    exports.Function<&ReadAllTextList>();
    exports.Function<&WriteAllText>();
    exports.Function<&ProfileLoadBytes>();
    exports.Function<&LoadByteFile>();
    exports.Function<&SetPersistenceString>();
    exports.Function<&GetPersistenceString>();
}

SCRIPT_TABLE(Util) {
    exports.Function<&GetTime>();
    exports.Function<&GetTimeSeconds>();
    exports.Function<&GetCurSystemTimeInMs>();
    exports.Function<&GetCurrentDays>();
    exports.Function<&CheckSameDay>();
    exports.Function<&GetDateStrMD>();
    exports.Function<&GetDateStrYMD>();
    exports.Function<&GetDateStrYMDByString>();
    exports.Function<&GetDateStrYMDByString1>();
    exports.Function<&GetDateStrYMDByPoint>();
    exports.Function<&GetFormatDate>();
    exports.Function<&GetFormatTimeString>();
    exports.Function<&GetFormatDateString>();
    exports.Function<&GetRecordTimeString>();
    exports.Function<&IsLongTimeValid>();

    exports.Function<&IsLongTimeValidWithFix64>();
    exports.Function<&GetFinishDataTime>();
    exports.Function<&Int64ToFixed64String>();
    exports.Function<&Fixed64StringToInt64>();
    exports.Function<&Fixed64StringToString>();
    exports.Function<&StringToFixed64String>();
    exports.Function<&IsFixed64StringPrecise>();
}

/// Scripts have checksums and masks whose highest bit is set as numbers beyond the signed ones.
template <auto kOperation, class... Numbers>
static int32_t OfBits(Numbers... numbers) {
    return kOperation(static_cast<int32_t>(ToLong(numbers))...);
}

SCRIPT_TABLE(Util) {
    exports.Function<&md5>();
    exports.Function<&HashToMD5Hex>();
    exports.Function<&Md5Sum>();
    exports.Function<&md5file>();
    exports.Function<&crcMake>();
    exports.Function<&Encode>();
    exports.Function<&Decode>();

    exports.Function<&IsNumeric>();
    exports.Function<&IsNumber>();
    // The first forms also take nothing, as 0.
    exports.Function<Overload<int32_t(bool)>(&Int)>();
    exports.Function<Overload<int32_t(double)>(&Int)>();
    exports.Function<Overload<int32_t(std::string_view)>(&Int)>();
    exports.Function<Overload<int64_t(bool)>(&Long)>();
    exports.Function<Overload<int64_t(double)>(&Long)>();
    exports.Function<Overload<int64_t(std::string_view)>(&Long)>();
    exports.Function<Overload<float(bool)>(&Float)>();
    exports.Function<Overload<float(double)>(&Float)>();
    exports.Function<Overload<float(std::string_view)>(&Float)>();
    exports.Function<&PrintIntWithSign>();
    exports.Function<&OfBits<&BAnd, double, double>>("BAnd");
    exports.Function<&OfBits<&BOr, double, double>>("BOr");
    exports.Function<&OfBits<&BXor, double, double>>("BXor");
    exports.Function<&OfBits<&BNot, double>>("BNot");
    exports.Function<&OfBits<&LShift, double, double>>("LShift");
    exports.Function<&OfBits<&RShift, double, double>>("RShift");

    exports.Function<&GetSplit>();
    exports.Function<&Uid>();
    exports.Function<&ReplaceStr>();
    exports.Function<&Vector3ToString>();
    exports.Function<&Vector2ToString>();
    exports.Function<Overload<std::string(const std::string&)>(&GetText)>();
    exports.Function<Overload<std::string(const std::string&, const std::string&)>(&GetText)>();
    exports.Function<&GetErrorText>();
}

SCRIPT_TABLE(Util) {
    exports.Function<Overload<std::string(const SceneObject*)>(&GetFullPath)>();
    exports.Function<Overload<std::string(const Component*)>(&GetFullPath)>();
    exports.Function<Overload<SceneObject*(const SceneObject*, std::string_view)>(&Child)>();
    exports.Function<Overload<SceneObject*(const Transform*, std::string_view)>(&Child)>();
    exports.Function<Overload<SceneObject*(const SceneObject*, std::string_view)>(&Peer)>();
    exports.Function<Overload<SceneObject*(const Transform*, std::string_view)>(&Peer)>();
    exports.Function<&AddComponent>();
    exports.Function<&GetComponentInChildren>();
    exports.Function<&GetComponentsInChildrenForLua>();
    exports.Function<Overload<SceneObject*(SceneObject*, std::string_view)>(&FindDescendant_BFS)>();
    exports.Function<Overload<Transform*(Transform*, std::string_view)>(&FindDescendant_BFS)>();
    exports.Function<&DestroyAllChildren>();
    exports.Function<&ClearChild>();
    exports.Function<&DestoryGameobject>();
    exports.Function<&DestroyImmediate>();
    exports.Function<&InitTransformValue>();
    exports.Function<&StartCoroutine>();
}

SCRIPT_TABLE(Util) {
    exports.Function<&NewList>();
    exports.Function<&ListToArray>();
    // The items of a script's list keep their kind, whatever it is.
    exports.Function<[](ScriptValues& list, const ScriptValue& value) { list.push_back(value); }>("ListAdd");
    exports.Function<&RemoveFirst<ScriptValue, ScriptValue>>("ListRemove");
    exports.Function<&ListClear<ScriptValue>>();
    exports.Function<&ListRandom<ScriptValue>>();

    exports.Function<Overload<int32_t(int32_t, int32_t)>(&Random)>();
    exports.Function<Overload<float(float, float)>(&Random)>();
    exports.Function<Overload<bool(Vector2, Vector2)>(&IsSimilarity)>();
    exports.Function<Overload<bool(const Vector3&, const Vector3&)>(&IsSimilarity)>();
    exports.Function<&FasterLineSegmentIntersection>();
    exports.Function<&MatrixConstructor>();
    exports.Function<&WorldPositionToGrid>();
}

}  // namespace Quillory::Util
