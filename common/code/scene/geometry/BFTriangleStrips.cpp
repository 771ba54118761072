/*
 * Rearranges triangle strips according to flags on their indices. ForEachPart cuts the strips at
 * the marks and reverses parts where needed; Split lists these parts, and SplitAndJoin bridges
 * them into a single strip. Repeat reads the flags in its own way and only inserts indices. All of
 * them walk through the indices by the lengths without checking, so IsSound must hold beforehand.
 */
#include "common/code/scene/geometry/BFTriangleStrips.h"

#include <algorithm>
#include <numeric>

namespace {

using Strip = std::vector<std::uint32_t>;

// Calls `call` with each strip, its indices in their final order.
template <class Call>
void ForEachPart(const BFTriangleStrips& strips, std::span<const std::uint8_t> flags, Call call)
{
    Strip part;
    bool isReversed = false;
    const auto finish = [&] {
        if (isReversed) {
            std::ranges::reverse(part);
        }
        call(part);
        part.clear();
        isReversed = false;
    };
    std::uint8_t last = 0;
    std::size_t place = 0;
    for (const std::uint32_t length : strips.lengths) {
        for (const std::size_t end = place + length; place < end; ++place) {
            const std::uint8_t flag = flags[place];
            // Two marks in a row end a strip, and both marked indices begin the next one. Indices
            // 10 11 12 13 with marks on 11 and 12 give the strips 10 and 11 12 13.
            if (flag & last & BFTriangleStrips::kRestart) {
                finish();
                part = {strips.indices[place - 1], strips.indices[place]};
            }
            // A single flag reverses the whole strip that it is in.
            isReversed |= (flag & BFTriangleStrips::kReversed) != 0;
            if (!(flag & BFTriangleStrips::kRestart)) {
                part.push_back(strips.indices[place]);
            }
            last = flag;
        }
        finish();
    }
}

void Append(Strip& to, const Strip& from)
{
    to.insert(to.end(), from.begin(), from.end());
}

} // namespace

bool BFTriangleStrips::IsSound() const
{
    // The sum has 64 bits because two lengths of 0x80000000 would wrap around to 0 in 32.
    return std::accumulate(lengths.begin(), lengths.end(), std::uint64_t(0)) <= indices.size();
}

BFTriangleStrips BFTriangleStrips::Split(std::span<const std::uint8_t> flags) const
{
    BFTriangleStrips result;
    ForEachPart(*this, flags, [&](const Strip& part) {
        result.lengths.push_back(std::uint32_t(part.size()));
        Append(result.indices, part);
    });
    return result;
}

BFTriangleStrips BFTriangleStrips::SplitAndJoin(std::span<const std::uint8_t> flags) const
{
    Strip all;
    bool wasOdd = false;
    ForEachPart(*this, flags, [&](const Strip& part) {
        if (part.empty()) {
            return;
        }
        if (!all.empty()) {
            // Each part starts at an even place. Between 1 2 3 and 6 5 4 the bridge is 3 6 6, so
            // the second starts at 3 + 3 = 6. After four indices, a bridge of two is enough.
            Append(all, {all.back(), part.front()});
            if (wasOdd) { // preserves the winding of the next triangles
                all.push_back(part.front());
            }
        }
        Append(all, part);
        wasOdd = part.size() % 2 != 0;
    });
    return {{std::uint32_t(all.size())}, std::move(all)};
}

std::optional<BFTriangleStrips> BFTriangleStrips::Repeat(std::span<const std::uint8_t> flags) const
{
    const auto isMarked = [&](std::size_t place) { return place < flags.size() && flags[place] != 0; };
    BFTriangleStrips result;
    std::size_t place = 0;
    for (const std::uint32_t length : lengths) {
        const std::size_t start = result.indices.size();
        for (const std::size_t end = place + length; place < end; ++place) {
            // A mark without a marked neighbour is ignored. At place 0, place - 1 wraps around to
            // a huge number, which counts as unmarked.
            if (isMarked(place) && (isMarked(place + 1) || isMarked(place - 1))) {
                if (place == 0) {
                    return std::nullopt; // there is nothing to repeat
                }
                // The marked index lands at an odd place of its strip: after 3 indices two repeats
                // put it at 5, after 6 one repeat puts it at 7.
                const bool isOdd = (result.indices.size() - start) % 2 != 0;
                result.indices.insert(result.indices.end(), isOdd ? 2 : 1, indices[place - 1]);
            }
            result.indices.push_back(indices[place]);
        }
        result.lengths.push_back(std::uint32_t(result.indices.size() - start));
    }
    return result;
}
