/*
 * Polls the player's kill count, displays it, and shows a badge when it reaches the next
 * threshold. `SetUp` loads the thresholds from the config and `Attach` picks the first one, so
 * `Attach` has to come second. On each tick, the visible badge ages before new kills are checked;
 * a changed count goes to `RegisterKill`, which shows the badge and then picks the following
 * threshold.
 */
#include "ui/pve/base/KillBroadcast.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/animation/Animation.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory::IngamePVEBaseWindowController {

int64_t KillBroadcast::Thresholds::DetermineNextBroadcastThreshold(int32_t count) const {
    // Despite the names, the list only applies up to 100 kills, and the first of the two steps from there to 10,000.
    if (count <= 100) {
        // The first match in list order wins, so the list must be ascending. With 10, 50 and 100,
        // a count of 10 gives 50.
        const auto next = std::ranges::find_if(_killCountBroadcast0_1000, [&](int32_t kills) { return kills > count; });
        return next == _killCountBroadcast0_1000.end() ? 0 : *next;
    }
    const int64_t step = count <= 10000 ? _killCountBroadcast1000_10000 : _killCountBroadcast10000;
    // A config row that is missing leaves the step at 0, and the remainder below can't be taken
    // with that.
    if (step <= 0) return 0;
    // A count that is already a multiple moves on to the next one: with a step of 100, 250 gives
    // 250 - 50 + 100 = 300, and 300 gives 400.
    const int64_t killsSinceLastMultiple = count % step;
    return count - killsSinceLastMultiple + step;
}

// Called when the window is created. Reads from the game config which numbers of kills earn a badge.
void KillBroadcast::SetUp() {
    _killComboTimer = m_View->KillComboShowTime;
    if (std::string title = HudUtil::Localize("PVE_KillBroadCast_Title", "Ingame"); !title.empty())
        _killBroadcastTitleTextFormat = std::move(title);

    // The first kill counts with a badge are listed. For higher ones, there are only the steps between them.
    if (const auto* row = Tables().GetPVE2GameConfigDataByName("kill_count_show_0_1000")) {
        // An entry that isn't a number becomes 0. No kill count from 0 upwards is below it, so it
        // earns no badge.
        for (const std::string_view kills : SplitFields(row->valueStr, ','))
            mThresholds._killCountBroadcast0_1000.push_back(ParseInteger<int32_t>(kills).value_or(0));
    }
    if (const auto* row = Tables().GetPVE2GameConfigDataByName("kill_count_show_1000_10000"))
        mThresholds._killCountBroadcast1000_10000 = row->valueInt;
    if (const auto* row = Tables().GetPVE2GameConfigDataByName("kill_count_show_10000"))
        mThresholds._killCountBroadcast10000 = row->valueInt;
}

void KillBroadcast::Attach() {
    _lastUpdateKillCountTime = 0;
    // Kills the player already has therefore count as new at the first check.
    _lastKillCount = 0;
    HudUtil::WriteFormat(m_View->TotalKillCountTxt, "0");
    _nextBroadcastKillCount = mThresholds.DetermineNextBroadcastThreshold(0);
}

void KillBroadcast::Tick() {
    RefreshKillCombo();
    _updateKillCount();
}

void KillBroadcast::RefreshKillCombo() {
    if (!m_View->ComboRoot || !m_View->ComboRoot->ActiveSelf()) return;
    _killComboTimer -= Time::DeltaTime();
    if (_killComboTimer < 0) m_View->ComboRoot->SetActive(false);
}

void KillBroadcast::_updateKillCount() {
    if (Time::Now() - _lastUpdateKillCountTime < _updateKillCountInterval) return;
    _lastUpdateKillCountTime = Time::Now();
    const auto* weapon = GetPlayerComponent<InitialWeaponComponent>();
    // Without its label, the count isn't stored either, so there are no badges.
    if (!weapon || weapon->killCount == _lastKillCount || !m_View->TotalKillCountTxt) return;
    _lastKillCount = weapon->killCount;
    HudUtil::WriteFormat(m_View->TotalKillCountTxt, "{0}", _lastKillCount);
    RegisterKill();
}

void KillBroadcast::RegisterKill() {
    if (_lastKillCount < _nextBroadcastKillCount) return;
    // The badge prints the old threshold, so it is shown before the next one is determined. With
    // 100 as the last listed value and a step of 100, the threshold is 0 after kill 100; kill 101
    // shows nothing and sets it to 200.
    if (_nextBroadcastKillCount != 0) BroadcastKillCount();
    _nextBroadcastKillCount = mThresholds.DetermineNextBroadcastThreshold(_lastKillCount);
}

void KillBroadcast::BroadcastKillCount() {
    HudUtil::WriteFormat(m_View->ComboTxt, "{0}", StrToSprite(std::to_string(_nextBroadcastKillCount)));
    // A badge that is still visible starts its full time again.
    _killComboTimer = m_View->KillComboShowTime;
    HudUtil::Show(m_View->ComboRoot, true);
    if (auto* animation = m_View->ComboRoot ? m_View->ComboRoot->GetComponent<Animation>() : nullptr) animation->Play();
    if (const auto* player = GetPlayerComponent<ActorDataComponent>())
        HudUtil::WriteFormat(m_View->KillBroadcastTitle, _killBroadcastTitleTextFormat, player->actorName,
                             _nextBroadcastKillCount);
}

}  // namespace Quillory::IngamePVEBaseWindowController
