#include "code/simulation/objects/ModelProperties.h"

#include "common/code/scene/nodes/BFGroupNode.h"

#include <cstdlib>

ModelProperties::ModelProperties(const BFGroupNode& group) : mText(group.GetPropertyText().View()) {}

std::optional<std::string_view> ModelProperties::Find(std::string_view key, std::size_t occurrence) const
{
    std::size_t start = mText.find(key);
    for (; start != std::string_view::npos && occurrence > 0; --occurrence) {
        start = mText.find(key, start + key.size());
    }
    if (start == std::string_view::npos || start + key.size() >= mText.size()) {
        return {};
    }
    const std::string_view value = mText.substr(start + key.size());
    return value.substr(0, value.find_first_of("\r\n"));
}

std::optional<int> ModelProperties::FindInt(std::string_view key) const
{
    const auto value = Find(key);
    return value ? std::optional(std::atoi(std::string(*value).c_str())) : std::nullopt;
}

std::optional<float> ModelProperties::FindFloat(std::string_view key) const
{
    const auto value = Find(key);
    return value ? std::optional(float(std::atof(std::string(*value).c_str()))) : std::nullopt;
}

std::vector<BFHelperPoint*> FindHelperPoints(BFGroupNode& group, std::string_view prefix)
{
    std::vector<BFHelperPoint*> points;
    group.CollectHelperPoints(prefix, points, true);
    return points;
}

std::vector<float> ReadNumbersInBrackets(std::string_view text)
{
    std::vector<float> numbers;
    for (std::size_t at = text.find('('); at != std::string_view::npos; at = text.find('(', at + 1)) {
        numbers.push_back(float(std::atof(std::string(text.substr(at + 1)).c_str())));
    }
    return numbers;
}
