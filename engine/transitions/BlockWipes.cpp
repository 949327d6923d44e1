// The cells of a grid turn to B one after the other. The transitions differ only in the order.

#include "engine/transitions/Fields.h"
#include "engine/transitions/Transitions.h"

#include <random>

namespace OrvanAV::Compositors {

namespace {

using Order = std::vector<CPoint>; // each cell once: its column and its row

Image WipeInOrder(const Stage& stage, const CBlockWipeParams& params, const Order& order) {
    const int columns = params.GetColumns(), rows = params.GetRows();
    const Sweep sweep(stage.progress, params.GetFeather());
    const float step = 1 / float(order.size());
    std::vector<BYTE> ofCells(order.size());
    for (float turn = 0.5; const CPoint& cell : order) {
        ofCells[static_cast<std::size_t>(cell.y * columns + cell.x)] =
            BYTE(RoundToInt(255 * sweep(turn++ * step, step)));
    }
    return Wiped(stage.a, stage.b, [=, frame = stage.frame](const Run& run, BYTE* shares) {
        const int row = (2 * (run.y - frame.top) + 1) * rows / (2 * frame.Height());
        const auto border = [&](int column) {
            return std::clamp(frame.left + (column * frame.Width() + columns / 2) / columns, run.left, run.right);
        };
        for (int column = 0; column < columns; ++column) {
            std::fill(shares + (border(column) - run.left), shares + (border(column + 1) - run.left),
                      ofCells[static_cast<std::size_t>(row * columns + column)]);
        }
    });
}

// Row by row from the top, forwards and backwards in turn.
Order ZigZag(int columns, int rows) {
    Order order;
    for (int row = 0; row < rows; ++row) {
        for (int i = 0; i < columns; ++i) {
            order.emplace_back(row % 2 ? columns - 1 - i : i, row);
        }
    }
    return order;
}

// Clockwise from the top left to the middle.
Order Spiral(int columns, int rows) {
    Order order;
    CPoint cell(-1, 0);
    CSize step(1, 0);
    for (int length = columns, next = rows - 1; length > 0; length = std::exchange(next, length - 1)) {
        for (int i = 0; i < length; ++i) {
            order.push_back(cell += step);
        }
        step = {-step.cy, step.cx};
    }
    return order;
}

Order Transposed(Order order) {
    for (CPoint& cell : order) {
        std::swap(cell.x, cell.y);
    }
    return order;
}

} // namespace

Image CRandomBlocksParams::Draw(const Stage& stage) const {
    Order order = ZigZag(GetColumns(), GetRows());
    std::mt19937 chance;
    for (std::size_t i = 1; i < order.size(); ++i) { // not std::shuffle: a film looks the same with every library
        std::swap(order[i], order[chance() % (i + 1)]);
    }
    return WipeInOrder(stage, *this, order);
}

Image CSpiralBlocksParams::Draw(const Stage& stage) const {
    const Direction direction = GetDirection();
    const bool isClockwiseInwards = direction == ClockwiseIn || direction == AntiClockwiseOut;
    Order order = isClockwiseInwards ? Spiral(GetColumns(), GetRows()) : Transposed(Spiral(GetRows(), GetColumns()));
    if (direction == AntiClockwiseOut || direction == ClockwiseOut) {
        std::ranges::reverse(order);
    }
    return WipeInOrder(stage, *this, order);
}

Image CZigZagBlocksParams::Draw(const Stage& stage) const {
    using enum WipeDirection;
    const WipeDirection direction = GetDirection();
    Order order = direction == Down || direction == Up ? ZigZag(GetColumns(), GetRows())
                                                       : Transposed(ZigZag(GetRows(), GetColumns()));
    if (direction == Up || direction == Left) {
        std::ranges::reverse(order);
    }
    return WipeInOrder(stage, *this, order);
}

} // namespace OrvanAV::Compositors
