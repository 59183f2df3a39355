#include "battle/match/MatchTips.h"

#include "battle/events/TipEvents.h"
#include "core/events/RaiseEvent.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

std::string IngameText(const std::string& key) {
    const auto* texts = Manager::Get<LocalizationManager>();
    return texts ? texts->Get(key, "Ingame") : key;
}

void ShowGuideTip(const std::string& key) {
    RaiseEvent(ShowGuideTipEvent{.isShown = true, .text = IngameText(key)});
}

void ShowErrorTip(int32_t code) {
    auto* windows = Manager::Get<UIManager>();
    if (!windows) return;
    windows->DestroyWindow("ErrorTip", /*auto_animation=*/false);
    windows->ShowWindow("ErrorTip", /*auto_animation=*/true, {code});
}

}  // namespace Quillory
