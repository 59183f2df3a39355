#include "battle/PVE2GamePlayConstant.h"
#include "battle/TimeManager.h"
#include "battle/pve/PartsInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/Playback.h"
#include "ui/pve/PVEUtil.h"
#include "ui/pve/wheel/LuckyWheelView.h"

namespace Quillory {

/// Spins the wheel to the results chosen by the server. Measures time in fixed steps, because these also run during a
/// pause.
class LuckyWheelController final : public UIController<LuckyWheelView> {
public:
    void CloseView() override {
        UIController::CloseView();
        StopRoutines();
        if (m_View) m_View->HideImmediately();
    }

private:
    void Attach() override {
        mEvents.Listen(Quillory_ECS_UI_PVE2ShowLuckyWheel, Bind<&LuckyWheelController::Refresh>(this));
        mEvents.Listen(Quillory_ECS_GamePlay_BossCutSceneOver, Bind<&LuckyWheelController::PauseAgain>(this));
        mWidgets.OnClick(m_View->SkipBtn, Bind<&LuckyWheelController::Finish>(this));
    }

    void Tick() override {
        if (_showLuckyWheel) TimeManager::KeepPaused(false);
    }

    /// Called after a boss's entrance, which resumes the battle.
    void PauseAgain() {
        if (_showLuckyWheel) TimeManager::PauseFightGameClient(true);
    }

    /// Called when the server has sent new results. Opens the wheel and spins it.
    void Refresh() {
        const PartsInfoComponent* parts = PVEUtil::Parts();
        if (!parts || parts->LuckyWheelList.empty()) return;
        StopRoutines();
        _hasJump = false;
        _showLuckyWheel = m_View->Show(ChooseSlotParts(*parts));
        // If the wheel can't be shown, continue with the cards that show the results.
        if (!_showLuckyWheel) return RaiseEvent(Quillory_ECS_UI_PVE2LuckyWheelFinish);
        TimeManager::PauseFightGameClient(true);
        mSpin = Routines().StartCoroutine(PlayWheel());
    }

    /// Returns skills and items to fill the remaining slots of the wheel: owned ones that can still be upgraded and, if
    /// there are only a few of them, also coins.
    static std::vector<int32_t> FillerPartsOf(const PartsInfoComponent& parts) {
        std::vector<int32_t> fillers;
        for (const auto [id, level] : parts.OwnedPartsList) {
            if (const auto* row = PVEUtil::PartRow(id); row && level < row->skillMaxLevel) fillers.push_back(id);
        }
        if (fillers.size() < parts.LuckyWheelList.size()) fillers.push_back(PVE2GamePlayConstant::CoinSkillId);
        return fillers;
    }

    /// Returns a skill or an item for each slot of the wheel, in random order. Stores the indices of the winning slots
    /// in `_indexList`.
    std::vector<int32_t> ChooseSlotParts(const PartsInfoComponent& parts) {
        std::vector<int32_t> slotParts;
        _indexList.clear();
        for (const PartInfo& result : parts.LuckyWheelList) {
            _indexList.push_back(slotParts.size());
            slotParts.push_back(result.PartId);
        }
        // If there are more results than slots, `LuckyWheelView::Show` rejects the list.
        const size_t slots = m_View->items.size();
        if (slotParts.size() > slots) return slotParts;

        const std::vector<int32_t> fillers = FillerPartsOf(parts);
        while (slotParts.size() < slots) slotParts.push_back(fillers[RandomIndex(fillers.size())]);
        Shuffle(slotParts, _indexList);
        return slotParts;
    }

    static size_t RandomIndex(size_t count) {
        return static_cast<size_t>(Random::Range(0, static_cast<int32_t>(count)));
    }

    /// Shuffles the wheel's skills and items, and updates the indices of the winning slots.
    static void Shuffle(std::vector<int32_t>& slotParts, std::vector<size_t>& winningSlots) {
        for (size_t i = slotParts.size() - 1; i > 0; --i) {
            const size_t j = RandomIndex(i + 1);
            std::swap(slotParts[i], slotParts[j]);
            for (size_t& slot : winningSlots) {
                if (slot == i) {
                    slot = j;
                } else if (slot == j) {
                    slot = i;
                }
            }
        }
    }

    /// Returns how many fixed steps it takes until this time has passed. Limits the time to an hour.
    static int ToFixedSteps(float seconds) {
        int steps = 0;
        for (float passed = 0; passed < std::min(seconds, 3600.0f); passed += Time::FixedDeltaTime()) ++steps;
        return steps;
    }

    /// Highlights the slot that the wheel reaches with this step. Each lap has one step per slot.
    void HighlightStep(size_t step) {
        m_View->Highlight(step, step % m_View->items.size());
        HudUtil::PlaySound(m_View->RollingSoundId, /*single=*/false);
    }

    /// Moves a highlight from slot to slot until it has reached all results.
    Routine PlayWheel() {
        const size_t slots = m_View->items.size();
        for (int left = ToFixedSteps(m_View->DelaySecond); left > 0; --left) co_await FixedStep{};

        // First, the highlight moves around the wheel several times, and stops where it started.
        for (size_t step = 0; step <= std::max(m_View->RevolutionNum, 0) * slots; ++step) {
            HighlightStep(step);
            for (int left = ToFixedSteps(m_View->MoveTime); left > 0; --left) co_await FixedStep{};
        }

        // Then it makes one lap for each result, whose slot flashes on the way. The last lap ends at the result.
        for (const size_t result : _indexList) {
            const bool isLastLap = result == _indexList.back();
            const size_t end = isLastLap ? result + 1 : slots;
            for (size_t slot = 0; slot < end; ++slot) {
                HighlightStep(slot);
                for (int left = ToFixedSteps(m_View->MoveTime); left > 0; --left) co_await FixedStep{};
                if (slot != result) continue;

                // Highlight the result again and again, without the sound of a moving wheel. Each time, the highlight
                // fades out.
                HudUtil::PlaySound(m_View->BingoSoundId, /*single=*/true);
                for (int32_t flash = 0; flash < m_View->KiraKiraNum; ++flash) {
                    m_View->Highlight(/*step=*/slot, slot);
                    for (int left = ToFixedSteps(m_View->FadeTime); left > 0; --left) co_await FixedStep{};
                }
                m_View->Mark(slot);
            }
        }

        // Clear the handle first. Otherwise, `Finish` would stop this routine while it is running.
        mSpin = nullptr;
        Finish();
    }

    /// Called when the wheel has stopped, and when the player skips the animation. Shows the results, and closes the
    /// wheel after a while.
    void Finish() {
        if (!_showLuckyWheel || _hasJump) return;
        _hasJump = true;
        StopRoutines();
        mFinish = Routines().StartCoroutine(_onFinishLuckyWheel());
    }

    Routine _onFinishLuckyWheel() {
        for (const size_t slot : _indexList) m_View->Mark(slot);
        for (int left = ToFixedSteps(m_View->WaitTime); left > 0; --left) co_await FixedStep{};
        m_View->Hide();
        _showLuckyWheel = false;
    }

    static CoroutineManager& Routines() { return need(Manager::Get<CoroutineManager>(), "routines"); }

    void StopRoutines() {
        for (RoutineHandle* routine : {&mSpin, &mFinish}) {
            if (!routine->Running()) continue;
            const RoutineHandle running = *routine;
            *routine = nullptr;
            Routines().StopCoroutine(running);
        }
    }

    /// Indices of the slots that show the results.
    std::vector<size_t> _indexList;
    RoutineHandle mSpin, mFinish;
    /// `_showLuckyWheel` is true while the wheel is visible; `_hasJump` is true once the wheel has stopped or been
    /// skipped.
    bool _showLuckyWheel = false, _hasJump = false;
};

class LuckyWheelWindow final : public HostWindow<LuckyWheelView> {
    void SetUp(const ScriptValues&) override { AddController<LuckyWheelController>(); }
};

REGISTER_WINDOW(LuckyWheelWindow)

}  // namespace Quillory
