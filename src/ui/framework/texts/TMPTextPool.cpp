#include "ui/framework/texts/TMPTextPool.h"

#include "core/collections/ArrayPool.h"
#include "engine/text/TextGenerator.h"
#include "engine/tween/Tween.h"
#include "ui/framework/tweens/CCActionMgr.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

namespace {

/// Number of labels created in advance for each template.
constexpr int kInitialLabels[] = {200, 20};

void _initForBucket(int nSize, int nCount) {
    auto* arrays = ArrayPool<TextGenerator::CharacterInfo>::Shared();
    if (!arrays) return;
    std::vector<decltype(arrays->Rent(nSize))> rented;
    while (nCount-- > 0) rented.push_back(arrays->Rent(nSize));
    for (auto& array : rented) arrays->Return(std::move(array));
}

}  // namespace

void TMPTextPool::InitTextCache() {
    if (std::exchange(m_bCacheInit, true)) return;
    for (const auto& [size, count] : {std::pair(2, 256), {4, 256}, {8, 50}, {16, 20}, {32, 2}, {64, 2}}) {
        _initForBucket(size, count);
    }
}

void TMPTextPool::Init() {
    if (m_bInit) return;
    InitTextCache();
    mLabelPools.clear();
    for (size_t i = 0; i < TXT_PROTO_PATH.size(); ++i) {
        if (AddLabelPool(TXT_PROTO_PATH[i], kInitialLabels[i])) continue;
        return Debug::LogError("Load Text Pool Failed:{0}", TXT_PROTO_PATH[i]);
    }
    m_bInit = true;
}

bool TMPTextPool::AddLabelPool(const char* path, int count) {
    const auto source = AssetPaths::Load<ObjectTemplate>(path);
    if (!source) return false;
    LabelPool& fontPool =
        mLabelPools.emplace_back(source, GameObjectPool(*source, {}, {}, &Object()), std::make_unique<RichText>());
    std::vector<SceneObject*> labels;
    while (count-- > 0) labels.push_back(&fontPool.pool.Get());
    const auto* first = labels.front()->GetComponent<RichText>();
    if (first) RichText::Fields().Copy(fontPool.settings.get(), first);
    fontPool.componentCount = labels.front()->Components().size();
    for (SceneObject* label : labels) {
        label->GetTransform().ReserveChildren(4);
        label->SetName({});
        SetActiveByLocal(*label, false);
        fontPool.pool.Release(label);
    }
    return first;
}

TMPTextPool::LabelPool& TMPTextPool::LabelPoolOf(const Font* font) {
    for (LabelPool& fontPool : mLabelPools) {
        if (fontPool.settings->OwnFont().Get() == font) return fontPool;
    }
    return mLabelPools.front();
}

SceneObject* TMPTextPool::Rent(const Font* font) {
    return m_bInit ? &LabelPoolOf(font).pool.Get() : nullptr;
}

void TMPTextPool::Return(SceneObject& label, const Font* font) {
    if (!m_bInit) return;
    LabelPool& fontPool = LabelPoolOf(font);
    Tween::KillAll(label);
    CCExtension::StopAllAction(label.GetTransform());
    for (size_t i = label.Components().size(); i-- > fontPool.componentCount;) {
        if (i < label.Components().size()) SceneObject::DestroyImmediate(*label.Components()[i]);
    }
    if (auto* text = label.GetComponent<RichText>()) {
        RichText::Fields().Copy(text, fontPool.settings.get());
        text->OnFieldsWritten();
        text->SetText({});
        text->SetDrawColor(Color::White());
        text->SetTint(Color::White());
    }
    fontPool.pool.Release(&label);
}

int TMPTextPool::BorrowedCount() const {
    int count = 0;
    for (const LabelPool& fontPool : mLabelPools) count += fontPool.pool.countActive();
    return count;
}

void TMPTextPool::OnDestroy() {
    m_bInit = false;
    mLabelPools.clear();
}

}  // namespace Quillory
