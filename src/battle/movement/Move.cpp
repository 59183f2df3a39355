#include "battle/movement/Move.h"

#include <vector>

#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct MovePool {
    std::vector<SharedMove> moves;
    /// Moves are let go in the order of their making, so the search goes on where it ended.
    size_t next = 0;
};

}  // namespace

SharedMove ShareMove(const Move& move) {
    MovePool& pool = Runtime::State<MovePool>();
    for (size_t left = pool.moves.size(); left > 0; --left) {
        const SharedMove& spare = pool.moves[pool.next++ % pool.moves.size()];
        if (spare.use_count() > 1) continue;
        *spare = move;
        return spare;
    }
    return pool.moves.emplace_back(std::make_shared<Move>(move));
}

}  // namespace Quillory
