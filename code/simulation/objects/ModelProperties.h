#pragma once

#include <optional>
#include <string_view>
#include <vector>

class BFGroupNode;
struct BFHelperPoint;

// The text that a designer gave to a group of a model: lines with a key and its value, or a single word. Keys
// are case-sensitive. They are found anywhere in the text, except at its very end.
class ModelProperties {
public:
    explicit ModelProperties(const BFGroupNode& group); // the group must outlive this object
    explicit ModelProperties(std::string_view text) : mText(text) {}

    // The rest of the line after the key, at its first or a later occurrence.
    std::optional<std::string_view> Find(std::string_view key, std::size_t occurrence = 0) const;
    bool Has(std::string_view word) const { return Find(word).has_value(); }
    // Empty without the key; 0 if the value is not a number.
    std::optional<int> FindInt(std::string_view key) const;
    std::optional<float> FindFloat(std::string_view key) const;

private:
    std::string_view mText;
};

// Helper points of a model whose names begin with the prefix. Such names may contain numbers in brackets.
std::vector<BFHelperPoint*> FindHelperPoints(BFGroupNode& group, std::string_view prefix);
std::vector<float> ReadNumbersInBrackets(std::string_view text);
