#pragma once

#include <array>

#include "assets/pools/GameObjectPool.h"
#include "core/managers/MonoSingletion.h"
#include "engine/text/RichText.h"

namespace Quillory {

/// Lends labels to the proxies of all windows. Unused labels are unnamed children of the pool's object, positioned out
/// of view.
class TMPTextPool final : public MonoSingletion<TMPTextPool> {
public:
    static constexpr std::array TXT_PROTO_PATH{"Prefab/UI/Nested/TextPoolObject", "Prefab/UI/Nested/BigTextPoolObject"};

    /// Creates the labels. If a template is missing, logs an error; the pool then lends no labels.
    void Init();
    void InitTextCache();

    /// Lends a label from the font's pool, or from the first pool if the font has none. Returns null before `Init`.
    SceneObject* Rent(const Font* font);
    /// Takes back a label. Restores its template's settings, and removes components and tweens added while it was
    /// borrowed.
    void Return(SceneObject& label, const Font* font);
    /// Returns the number of borrowed labels.
    int BorrowedCount() const;

protected:
    void OnDestroy() override;

private:
    struct Kind {
        std::shared_ptr<const ObjectTemplate> source;
        GameObjectPool pool;
        /// The template's settings, stored in a label that isn't attached to an object.
        std::unique_ptr<RichText> settings;
        size_t componentCount = 0;
    };

    bool AddKind(const char* path, int count);
    Kind& KindOf(const Font* font);

    std::vector<Kind> mKinds;
    bool m_bInit = false;
    bool m_bCacheInit = false;
};

}  // namespace Quillory
