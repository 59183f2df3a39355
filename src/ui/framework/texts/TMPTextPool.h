#pragma once

#include <array>

#include "assets/pools/GameObjectPool.h"
#include "core/managers/MonoSingletion.h"
#include "engine/text/RichText.h"

namespace Quillory {

/// The labels that the proxies of all windows borrow. Unused labels are children of the pool's object, without a name
/// and moved out of view.
class TMPTextPool final : public MonoSingletion<TMPTextPool> {
public:
    static constexpr std::array TXT_PROTO_PATH{"Prefab/UI/Nested/TextPoolObject", "Prefab/UI/Nested/BigTextPoolObject"};

    /// Creates the labels. If a template is missing, logs an error, and the pool doesn't lend any labels.
    void Init();
    void InitTextCache();

    /// Lends a label from the pool for this font, or from the first pool if there is none. Returns null before `Init`.
    SceneObject* Rent(const Font* font);
    /// Takes back a label. Restores the settings of its template, and removes components and tweens that its user
    /// added.
    void Return(SceneObject& label, const Font* font);
    /// Returns the number of borrowed labels.
    int BorrowedCount() const;

protected:
    void OnDestroy() override;

private:
    struct Kind {
        std::shared_ptr<const ObjectTemplate> source;
        GameObjectPool pool;
        /// The settings of the template, stored in a label that doesn't belong to an object.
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
