#include "ui/hud/views/Button_CD.h"

#include "assets/pools/AssetPool.h"
#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "render/audio/AudioManager.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

std::vector<Vector3> PositionsOf(const std::vector<Ref<SceneObject>>& parts) {
    std::vector<Vector3> positions;
    for (const auto& part : parts) positions.push_back(part ? part->GetTransform().LocalPosition() : Vector3());
    return positions;
}

void ShowParts(const std::vector<Ref<SceneObject>>& parts, const std::vector<Vector3>& positions, bool visible) {
    for (size_t i = 0; i < std::min(parts.size(), positions.size()); ++i) {
        if (parts[i]) parts[i]->GetTransform().SetLocalPosition(visible ? positions[i] : AssetPool::OutScreenPosition);
    }
}

void RestartAll(const std::vector<Ref<Animation>>& animations, bool play) {
    for (const auto& animation : animations) {
        if (!animation) continue;
        animation->Stop();
        if (play) animation->Play();
    }
}

}  // namespace

void Button_CD::RecordPositions() {
    if (std::exchange(mRecorded, true)) return;
    _startCdActivePosition = PositionsOf(_startCdActive);
    _startCdDeActivePosition = PositionsOf(_startCdDeActive);
    _canUseCntActivePosition = PositionsOf(_canUseCntAvtive);
}

void Button_CD::SetCooling(bool cooling) {
    RecordPositions();
    ShowParts(_startCdActive, _startCdActivePosition, cooling);
    ShowParts(_startCdDeActive, _startCdDeActivePosition, !cooling);
}

void Button_CD::Init() {
    SetCooling(false);
    SetCanUseCntActive();
    RestartAll(_startCdanimation, false);
    RestartAll(_endCdanimation, false);
}

void Button_CD::StartCD() {
    SetCooling(true);
    RestartAll(_startCdanimation, true);
    RestartAll(_endCdanimation, false);
}

void Button_CD::SetLock() {
    SetCooling(true);
    SetCanUseCntZero();
    RestartAll(_startCdanimation, false);
    RestartAll(_endCdanimation, true);
}

void Button_CD::EndCD() {
    SetCooling(false);
    RestartAll(_startCdanimation, false);
    RestartAll(_endCdanimation, true);
    if (auto* audio = Manager::Get<AudioManager>(); audio && _endCdAudioID != 0) {
        audio->Play2DVoiceByClipID(_endCdAudioID);
    }
}

void Button_CD::SetCanUseCntZero() {
    RecordPositions();
    ShowParts(_canUseCntAvtive, _canUseCntActivePosition, false);
}

void Button_CD::SetCanUseCntActive() {
    RecordPositions();
    ShowParts(_canUseCntAvtive, _canUseCntActivePosition, true);
}

void Button_CD::SetPercent(float percent) {
    for (const auto& image : fillCenter) HudUtil::Fill(image, percent);
}

REGISTER_COMPONENT(Button_CD)

}  // namespace Quillory
