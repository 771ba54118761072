#include "common/code/core/BFXMLVector.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

void BFVectorToText(const BFVector3& vector, BFString& text)
{
    char buffer[160]; // the largest float has 39 digits before its point
    std::snprintf(buffer, sizeof(buffer), "%.2f;%.2f;%.2f;", double(vector.x), double(vector.y),
                  double(vector.z));
    text = buffer;
}

BFVector3 BFTextToVector(std::string_view text)
{
    BFVector3 vector;
    for (float* component : {&vector.x, &vector.y, &vector.z}) {
        const std::size_t end = text.find(';');
        if (end == std::string_view::npos) {
            break;
        }
        const float number = std::strtof(std::string(text.substr(0, end)).c_str(), nullptr);
        *component = std::isfinite(number) ? number : 0; // "nan" would spread to everything
        text.remove_prefix(end + 1);
    }
    return vector;
}
