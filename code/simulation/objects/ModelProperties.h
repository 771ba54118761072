#pragma once

#include <optional>
#include <string_view>
#include <vector>

class BFGroupNode;
struct BFHelperPoint;

// The text that a designer wrote beside a group of a model: lines with a key and its value, or a bare word. A
// key is found anywhere in it, in exact letters, but not where the text ends with it.
class ModelProperties {
public:
    explicit ModelProperties(const BFGroupNode& group); // which must outlive it
    explicit ModelProperties(std::string_view text) : mText(text) {}

    // The rest of the line behind the key, the first time or a later one.
    std::optional<std::string_view> Find(std::string_view key, std::size_t occurrence = 0) const;
    bool Has(std::string_view word) const { return Find(word).has_value(); }
    // Null without the key; a value that is no number is 0.
    std::optional<int> FindInt(std::string_view key) const;
    std::optional<float> FindFloat(std::string_view key) const;

private:
    std::string_view mText;
};

// The points that he set in a model, by the start of their names, and the numbers in brackets that follow
// there.
std::vector<BFHelperPoint*> FindHelperPoints(BFGroupNode& group, std::string_view prefix);
std::vector<float> ReadNumbersInBrackets(std::string_view text);
