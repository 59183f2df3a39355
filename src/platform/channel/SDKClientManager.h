#pragma once

#include "engine/base/Life.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// The game's side of one kind of outside service.
class IClient : public Tracked {
public:
    virtual ~IClient() = default;
    virtual void Init() = 0;
};

/// One client of each class, for the whole run.
struct SDKClientManager {
    /// The client of that class, made by the first request; whoever needs it started calls its `Init`.
    template <std::derived_from<IClient> Client>
    static Client& GetClient() {
        return Runtime::State<Client>();
    }
};

}  // namespace Quillory
