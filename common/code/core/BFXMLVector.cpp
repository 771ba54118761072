/*
 * Converts a vector to text and back, with each of its three numbers closed by a semicolon.
 */
#include "common/code/core/BFXMLVector.h"

#include "common/code/core/BFText.h"

#include <cstdio>

void BFVectorToText(const BFVector3& vector, BFString& text)
{
    // A number takes at most 44 characters: a sign, 39 digits, the point, two decimals and the
    // semicolon. Three of them and the final null make 133.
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
        // The components not reached keep their initial value.
        if (end == std::string_view::npos) {
            break;
        }
        *component = ParseFloat(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    return vector;
}
