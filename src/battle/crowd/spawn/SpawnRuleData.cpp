#include "battle/crowd/spawn/SpawnRuleData.h"

#include "battle/PVE2GamePlayConstant.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/math/Numbers.h"
#include "engine/math/Random.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

/// The numbers in a string, separated by "|". Reading a missing or invalid number throws `Error`.
class WaveNumbers {
public:
    explicit WaveNumbers(std::string_view text) : mText(text), mParts(SplitFields(text, '|')) {}

    size_t Count() const { return mParts.size(); }
    int32_t AsInt(size_t index) const {
        return Checked(index < Count() ? ParseInteger<int32_t>(mParts[index]) : std::nullopt, index);
    }
    float AsFloat(size_t index) const {
        return Checked(index < Count() ? ParseDecimal<float>(mParts[index]) : std::nullopt, index);
    }
    float Milliseconds(size_t index) const { return AsFloat(index) * PVE2GamePlayConstant::MILLI_ENLARGE; }

private:
    template <class Number>
    Number Checked(std::optional<Number> number, size_t index) const {
        if (!number) throw Error(Format("\"{0}\" has no number in place {1}", mText, index + 1));
        return *number;
    }

    std::string_view mText;
    std::vector<std::string_view> mParts;
};

/// Reads from a wave's table row where its monsters appear, for example "2", "14|18|0|3|3", "14|18|50|3|1". The first
/// string must be "2" or "3", and is then ignored. Each other string describes an area in front of the player as
/// "near|far|angle|radius|weight" or, if the wave is a formation, this formation as
/// "shape|columns|spacing|noise|angle|distance".
std::vector<float> SpawnPointsOf(const PbProtocol::PVE2MonsterWaveData& row) {
    const auto texts = ValuesOf(row.spawnPointsConfig);
    const int32_t type = texts.empty() ? 0 : ParseInteger<int32_t>(texts.front()).value_or(0);
    if (type != 2 && type != 3) throw Error("the type of its spawn points is neither 2 nor 3");

    std::vector<float> allNumbers;
    for (size_t text = 1; text < texts.size(); ++text) {
        const WaveNumbers numbers(texts[text]);
        for (size_t i = 0; i < numbers.Count(); ++i) allNumbers.push_back(numbers.AsFloat(i));
    }

    // Reject table rows with a wrong number of values. Their monsters would be created, but never appear. They would
    // still count as monsters in the battle, so other waves would spawn fewer.
    constexpr size_t kNumbersPerArea = 5, kNumbersPerFormation = 6;
    // Each type of wave has its own range of IDs.
    const bool isFormation = !PVE2GamePlayConstant::IsNormalSpawnGroupId(row.resId);
    const bool isCountValid =
        isFormation ? allNumbers.size() == kNumbersPerFormation : allNumbers.size() % kNumbersPerArea == 0;
    if (!isCountValid) throw Error(Format("its spawn points have {0} numbers", allNumbers.size()));
    return allNumbers;
}

/// The column has the format "seconds between spawns|number of spawns|maximum number of monsters per spawn".
void ReadFrequency(const PbProtocol::PVE2MonsterWaveData& row, SpawnRuleData& wave) {
    const auto frequencies = ValuesOf(row.frequencyConfig);
    const WaveNumbers frequency(frequencies.size() == 1 ? std::string_view(frequencies.front()) : "");
    if (frequency.Count() != 3) throw Error("its frequency has not three numbers");
    wave.frequencyMs = ToInt(frequency.Milliseconds(0));
    wave.repeatCount = frequency.AsInt(1);
    wave.remainCount = std::max(wave.repeatCount, 0);
    wave.monsterAdditionSpawnLimit = frequency.AsInt(2);
}

/// A wave can begin with several opening rounds, each with more monsters than the previous one. The usual spawns follow
/// after them. The column has the format "seconds per opening round|seconds of all opening rounds|additional distance
/// per opening round, in metres". Without these three numbers, the wave has no opening rounds.
void ReadOpeningRounds(const PbProtocol::PVE2MonsterWaveData& row, SpawnRuleData& wave) {
    const WaveNumbers opening(row.firstActiveRuleConfig);
    if (opening.Count() != 3) return;
    wave.firstActive_SpawnIntervalMS = ToInt(std::floor(opening.Milliseconds(0)));
    wave.firstActive_SpawnTotalTimeMS = ToInt(std::floor(opening.Milliseconds(1)));
    wave.firstActive_SpawnForwardOffset = opening.AsFloat(2);
    // The time 0 means that the wave hasn't spawned any monsters yet.
    wave.ResetMultiRoundSpawn(/*curMs=*/0);
}

}  // namespace

void SpawnRuleData::Init(const PbProtocol::PVE2MonsterWaveData& row) {
    tblId = row.tblId;
    resId = row.resId;
    startTimeMs = int64_t{row.startTimeInSeconds} * PVE2GamePlayConstant::MILLI_ENLARGE;
    minimumMonsterCount = row.minimumMonsterCount;
    monsterLevelOffset = row.monsterLevelBaseOffset;
    monsterSpeedScale = row.monsterSpeedScale;
    spawnPointsRawList = SpawnPointsOf(row);
    ReadFrequency(row, *this);

    // "experience|probability of the drop in percent"
    const WaveNumbers drop(row.monsterExp);
    monsterDropExp = drop.AsInt(0);
    monsterDropExpProbablity = drop.AsInt(1);
    ReadOpeningRounds(row, *this);
}

void SpawnRuleData::AddMonsters(const PbProtocol::PVE2MonsterWaveData& row,
                                std::span<const int32_t> levelMonsterIdList) {
    // Each string has the form "index in levelMonsterIdList|seconds|weight". Monsters become stronger in the course of
    // the battle. With 30 seconds, for example, this monster is as strong as others that appear 30 seconds later.
    for (const std::string& text : ValuesOf(row.monsterSpawnConfig)) {
        const WaveNumbers entry(text);
        if (entry.Count() != 3) continue;
        int32_t monsterIndex = entry.AsInt(0);
        if (monsterIndex >= std::ssize(levelMonsterIdList)) {
            Debug::LogWarning(
                "PveInfo表配置错误，关卡怪物ID配置数量为{0}，但是刷怪表{1}配置了第{2}"
                "个怪物，超出了怪物配置数量，强制改为0",
                levelMonsterIdList.size(), row.tblId, monsterIndex);
            monsterIndex = 0;
        }
        if (monsterIndex < 0 || levelMonsterIdList.empty())
            throw Error(Format("the level has no monster {0}", monsterIndex));
        AddMonster(levelMonsterIdList[monsterIndex], RoundToInt(entry.Milliseconds(1)), entry.AsInt(2));
    }
}

void SpawnRuleData::AddMonster(int32_t id, int32_t delayTime, int32_t weight) {
    monsterDataList.push_back({id, delayTime, weight});
    totalMonsterWeight = ToInt(static_cast<double>(totalMonsterWeight) + weight);
}

const MonsterSpawnData* SpawnRuleData::GetRandomMonsterData() const {
    if (monsterDataList.size() == 1) return &monsterDataList.front();
    // `Range` never returns its upper limit. This reduces the weight of the last monster by 1, which is intended.
    const int32_t drawn = Random::Range(1, totalMonsterWeight);
    int64_t before = 0;
    for (const MonsterSpawnData& monster : monsterDataList) {
        if (before <= drawn && drawn <= before + monster.randomWeight) return &monster;
        before += monster.randomWeight;
    }
    return nullptr;
}

bool SpawnRuleData::IsFirstSpawnActive(int64_t curMs) const {
    return firstActive_SpawnTotalRound != 0 &&
           (firstActive_LastSpawnTime == 0 || curMs - firstActive_LastSpawnTime >= firstActive_SpawnIntervalMS);
}

int32_t SpawnRuleData::CheckMultiRoundSpawn(int64_t curMs, int32_t nCurActiveCount, int32_t creationQueueCount,
                                            bool bCheckActiveCount) {
    // A formation always has the same number of monsters. A normal wave only replaces those that are missing.
    const int64_t present = bCheckActiveCount ? int64_t{nCurActiveCount} + creationQueueCount : 0;
    const int32_t missing = ToInt(static_cast<double>(minimumMonsterCount - present));
    firstActive_LastSpawnTime = curMs;
    // Calculate the offset before the round is increased: the first round has no offset.
    firstActive_CurrentSpawnOffset = firstActive_SpawnForwardOffset * static_cast<float>(firstActive_CurSpawnRound);
    ++firstActive_CurSpawnRound;

    const bool isFirstRound = firstActive_CurSpawnRound == 1;
    if (isFirstRound) {
        lastSpawnTimeMs = curMs;
        // The last round spawns half of this number. Each earlier round spawns fewer, by a factor of 1.6.
        firstActive_SpawnTotalCount = missing;
        const bool isOnlyRound = firstActive_SpawnTotalRound == 1;
        if (isOnlyRound) {
            // Without further rounds, the wave then spawns monsters in the usual way.
            firstActive_SpawnTotalRound = 0;
            return missing;
        }
    }

    // End the opening rounds if the battle already had enough monsters in the first round, or after the last round.
    if (firstActive_SpawnTotalCount <= 0 || firstActive_CurSpawnRound > firstActive_SpawnTotalRound) {
        firstActive_SpawnTotalCount = firstActive_SpawnTotalRound = 0;
        return 0;
    }
    const int32_t count = _getCurRoundSpawnCount();
    return count < 1 ? 0 : std::min(count, missing);
}

int32_t SpawnRuleData::_getCurRoundSpawnCount() const {
    const double growth = std::pow(1.6, firstActive_SpawnTotalRound - firstActive_CurSpawnRound);
    // Add a tiny amount, because powers of 1.6 aren't exact as floating-point numbers. Otherwise, 4.9999 would be
    // rounded down to 4 instead of 5.
    return ToInt(std::floor(firstActive_SpawnTotalCount * 0.5 / growth + 1e-9));
}

void SpawnRuleData::ResetMultiRoundSpawn(int64_t curMs) {
    const int64_t interval = firstActive_SpawnIntervalMS, total = firstActive_SpawnTotalTimeMS;
    firstActive_SpawnTotalRound =
        interval <= 0 || total == interval ? 1 : ToInt(static_cast<double>(std::max<int64_t>(total, 0) / interval + 1));
    firstActive_CurSpawnRound = 0;
    firstActive_LastSpawnTime = 0;
    lastSpawnTimeMs = curMs;
}

void SpawnRuleData::ActiveSpawn(int64_t curMs) {
    lastSpawnTimeMs = curMs;
    if (remainCount > 0) --remainCount;
}

int64_t SpawnRuleData::RequestGroupId() {
    // Wrap the counter. Otherwise, the ID could be the same as that of a group with the next `resId`.
    mGroups = mGroups % (PVE2GamePlayConstant::SPAWNID_ENLARGE - 1) + 1;
    return int64_t{resId} * PVE2GamePlayConstant::SPAWNID_ENLARGE + mGroups;
}

}  // namespace Quillory
