#include "battle/movement/Move.h"

#include <vector>

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct MovePool {
    std::vector<SharedMove> moves;
    /// Start index of the next search for an unused move. Moves are released in the order of their creation, so the
    /// search continues where the last one ended.
    size_t next = 0;
};

}  // namespace

SharedMove ShareMove(const Move& move) {
    MovePool& pool = Runtime::State<MovePool>();
    for (size_t remaining = pool.moves.size(); remaining > 0; --remaining) {
        const SharedMove& spare = pool.moves[pool.next++ % pool.moves.size()];
        if (spare.use_count() > 1) continue;
        *spare = move;
        return spare;
    }
    return pool.moves.emplace_back(std::make_shared<Move>(move));
}

}  // namespace Quillory
