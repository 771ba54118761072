/*
 * Compresses bytes block by block, replacing the most frequent pair with an unused byte value
 * until no pair is worth it, and expands the result again. Compression runs through Block: its
 * constructor takes input and counts pairs, Pack replaces them and Write emits the code table, a
 * two-byte size and the packed bytes. Expansion reads each table into Codes and unfolds codes with
 * a stack. The table format ties WriteCodes to ReadCodes, so they must change together.
 */
#include "common/code/core/BFBytePair.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

// What each byte of a packed block stands for: itself, or a pair of bytes that may stand for pairs in turn.
struct Codes {
    Codes() { std::iota(left.begin(), left.end(), std::uint8_t(0)); }
    // A code whose left half is itself means a plain byte. Pack can't create such a pair by
    // accident, because a new code doesn't occur in the block when its pair is chosen.
    bool IsLiteral(int code) const { return left[code] == code; }

    std::array<std::uint8_t, 256> left;
    std::array<std::uint8_t, 256> right{};
};

// How often each pair occurs in a block. Of equally frequent pairs, the first entry wins.
class PairCounts {
public:
    struct Pair {
        std::uint8_t left = 0, right = 0;
        std::uint16_t count = 0; // 0: the entry is free
    };

    // Hashes the pair and probes onward to its entry or the first free one. A search ends at a
    // count of 0, so an entry in use must never drop back to 0: pairs stored behind it would no
    // longer be found.
    Pair& Find(std::uint8_t left, std::uint8_t right)
    {
        std::size_t index = (left ^ right << 5) % mPairs.size();
        for (std::size_t probes = 0; probes < mPairs.size(); ++probes) {
            Pair& pair = mPairs[index];
            if (pair.count == 0 || (pair.left == left && pair.right == right)) {
                pair.left = left;
                pair.right = right;
                return pair;
            }
            index = (index + 1) % mPairs.size();
        }
        return mUncounted = {left, right, 0}; // the table is full: the pair isn't replaced
    }
    void Raise(std::uint8_t left, std::uint8_t right)
    {
        Pair& pair = Find(left, right);
        // Capped, so all pairs that occur 255 times or more rank alike.
        pair.count = std::uint16_t(std::min(pair.count + 1, 255));
    }
    void Lower(std::uint8_t left, std::uint8_t right)
    {
        Pair& pair = Find(left, right);
        // Stops at 1 to keep the entry in use.
        pair.count = std::uint16_t(pair.count > 1 ? pair.count - 1 : pair.count);
    }
    Pair GetMostFrequent() const { return *std::ranges::max_element(mPairs, {}, &Pair::count); }

private:
    std::vector<Pair> mPairs = std::vector<Pair>(8192);
    Pair mUncounted;
};

class Block {
public:
    explicit Block(std::span<const std::uint8_t>& input) // takes its bytes from the front of the input
    {
        constexpr std::size_t kMostBytes = 4096;
        constexpr int kMostValues = 240; // leaves codes for pairs
        int values = 0;
        // Ends the block at 4096 bytes or 240 different values, whichever comes first, so at least
        // 16 codes are free. The rest of the input is left for the next block.
        while (!input.empty() && mBytes.size() < kMostBytes && values < kMostValues) {
            const std::uint8_t byte = input.front();
            input = input.subspan(1);
            if (!mBytes.empty()) {
                mCounts.Raise(mBytes.back(), byte);
            }
            mBytes.push_back(byte);
            values += !mOccurs[byte];
            mOccurs[byte] = true;
        }
    }

    void Pack()
    {
        for (int code = 255; code >= 0; --code) {
            if (mOccurs[code]) {
                continue;
            }
            // A copy, because Replace changes the counts in the table while it still needs the
            // pair.
            const PairCounts::Pair pair = mCounts.GetMostFrequent();
            // Each replacement saves one byte, but the pair itself takes room in the code table.
            if (pair.count < 3) {
                return;
            }
            Replace(pair, std::uint8_t(code));
            mCodes.left[code] = pair.left;
            mCodes.right[code] = pair.right;
            // The pair is gone from the bytes. A count of 1 keeps it from being chosen again
            // without freeing its entry.
            mCounts.Find(pair.left, pair.right).count = 1;
        }
    }

    void Write(std::vector<std::uint8_t>& out) const
    {
        WriteCodes(out);
        // High byte first. This is the size after packing, at most 4096.
        out.push_back(std::uint8_t(mBytes.size() >> 8));
        out.push_back(std::uint8_t(mBytes.size()));
        out.insert(out.end(), mBytes.begin(), mBytes.end());
    }

private:
    // Packs in place from left to right; the write position never passes the read position. The
    // counts of neighbouring pairs are corrected on the way, so the block needn't be counted
    // again. In "abababab", replacing "ab" with 255 leaves four codes and a count of 3 for the
    // pair 255, 255, which is then replaced in turn.
    void Replace(const PairCounts::Pair& pair, std::uint8_t code)
    {
        const std::size_t size = mBytes.size();
        std::size_t packed = 0;
        for (std::size_t i = 0; i < size; ++i) {
            if (i + 1 == size || mBytes[i] != pair.left || mBytes[i + 1] != pair.right) {
                mBytes[packed++] = mBytes[i];
                continue;
            }
            if (packed > 0) {
                // The byte before is taken from the packed part, as it may already be the new
                // code.
                mCounts.Lower(mBytes[packed - 1], pair.left);
                mCounts.Raise(mBytes[packed - 1], code);
            }
            if (i + 2 < size) {
                mCounts.Lower(pair.right, mBytes[i + 2]);
                mCounts.Raise(code, mBytes[i + 2]);
            }
            mBytes[packed++] = code;
            // Skips the right half, so overlapping pairs aren't replaced twice: "aaa" becomes the
            // code and one "a".
            ++i;
        }
        mBytes.resize(packed);
    }

    void WriteCodes(std::vector<std::uint8_t>& out) const
    {
        const auto writeCode = [&](int code) {
            out.push_back(mCodes.left[code]);
            if (!mCodes.IsLiteral(code)) {
                out.push_back(mCodes.right[code]);
            }
        };
        // The table is a series of runs. A first byte above 127 skips that many less 127 plain
        // codes and is followed by one code; a smaller byte n is followed by n + 1 codes. For
        // "abc" this gives 254, 127, 254, 255: skip 0 to 126, write 127, skip 128 to 254, write
        // 255.
        for (int code = 0; code < 256;) {
            int end = code + 1;
            if (mCodes.IsLiteral(code)) { // written as the length of the run, then the code after it
                while (end < 256 && end - code < 127 && mCodes.IsLiteral(end)) {
                    ++end;
                }
                out.push_back(std::uint8_t(127 + end - code));
                code = end;
                if (code < 256) {
                    writeCode(code++);
                }
                continue;
            }
            // A run of pairs. A single literal between two of them is cheaper inside the run.
            const auto goesOn = [&](int more) {
                // The run's first byte must stay at 127 or below, or it would read as a skip. The
                // second case adds two codes, so it stops earlier.
                return (more < 127 && end < 256 && !mCodes.IsLiteral(end)) ||
                       (more < 125 && end < 254 && !mCodes.IsLiteral(end + 1));
            };
            while (goesOn(end - code - 1)) {
                ++end;
            }
            out.push_back(std::uint8_t(end - code - 1));
            while (code < end) {
                writeCode(code++);
            }
        }
    }

    Codes mCodes;
    PairCounts mCounts;
    std::vector<std::uint8_t> mBytes;
    std::array<bool, 256> mOccurs{};
};

class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> input) : mInput(input) {}
    bool IsAtEnd() const { return mInput.empty(); }
    int Next() // 0 after the end
    {
        if (mInput.empty()) {
            return 0;
        }
        const int byte = mInput.front();
        mInput = mInput.subspan(1);
        return byte;
    }

private:
    std::span<const std::uint8_t> mInput;
};

// Each round moves on by at least one code, so the loop ends even when the input has run out and
// Next returns zeros.
bool ReadCodes(Reader& in, Codes& codes) // false when there are more than 256
{
    int code = 0;
    while (code < 256) {
        int count = in.Next();
        if (count > 127) {
            // Skipped codes keep the plain values that the constructor of Codes gave them.
            code += count - 127;
            count = 0;
        }
        if (code >= 256) {
            break;
        }
        // Checked before the loop, which would otherwise write past the arrays.
        if (code + count >= 256) {
            return false;
        }
        for (const int end = code + count; code <= end; ++code) {
            codes.left[code] = std::uint8_t(in.Next());
            if (!codes.IsLiteral(code)) {
                codes.right[code] = std::uint8_t(in.Next());
            }
        }
    }
    return code == 256;
}

} // namespace

std::vector<std::uint8_t> BytePairCompress(std::span<const std::uint8_t> input)
{
    std::vector<std::uint8_t> output;
    while (!input.empty()) {
        Block block(input);
        block.Pack();
        block.Write(output);
    }
    return output;
}

std::size_t BytePairExpand(std::span<const std::uint8_t> input, std::span<std::uint8_t> output)
{
    std::size_t written = 0;
    Reader in(input);
    while (!in.IsAtEnd()) {
        Codes codes;
        if (!ReadCodes(in, codes)) {
            break;
        }
        // Two statements, because the order of two calls to Next within one sum isn't fixed.
        int size = in.Next() << 8;
        size += in.Next();
        std::vector<int> waiting;
        // Codes still waiting are finished even after the last byte of the block has been read.
        while (!waiting.empty() || (size > 0 && !in.IsAtEnd())) {
            int code = 0;
            if (waiting.empty()) {
                code = in.Next();
                --size;
            } else {
                code = waiting.back();
                waiting.pop_back();
            }
            if (!codes.IsLiteral(code)) {
                // Each pair adds one waiting code, and each plain byte fills a place in the
                // output. So even a table with a cycle ends, either here or when the output is
                // full.
                if (waiting.size() > 256) {
                    return written; // damaged: a pair contains itself
                }
                // The right half goes in first, so that the left one comes out first.
                waiting.push_back(codes.right[code]);
                waiting.push_back(codes.left[code]);
            } else if (written < output.size()) {
                output[written++] = std::uint8_t(code);
            } else {
                return written;
            }
        }
    }
    return written;
}
