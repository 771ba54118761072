#include "common/code/effects/passes/BFRemapSettings.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFText.h"
#include "common/code/core/records/XMLFile.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <cmath>
#include <fstream>

namespace {

// Reads the numbers in an element, in order. False if the element is missing or has another name.
bool ReadNumbers(const BFXMLTag* element, const char* name, std::initializer_list<float*> numbers)
{
    if (!element || element->GetName() != name) {
        return false;
    }
    const BFXMLTag* child = element->GetFirstChild();
    for (float* const number : numbers) {
        if (!child) {
            break;
        }
        *number = ParseFloat(child->GetValue());
        child = child->GetNextSibling();
    }
    return true;
}

const BFXMLTag* GetNext(const BFXMLTag* element)
{
    return element ? element->GetNextSibling() : nullptr;
}

} // namespace

bool BFRemapSettings::LoadFromFile(const BFString& file)
{
    constexpr const char* kMethod = "BFRemapSettings::LoadFromFile";
    mFile = file;
    BFString path;
    if (!BFFileSystem::Get().FindFile(file, path)) {
        BFErrorRecord(kMethod) << "Could not find Remap file: " << file << '\n';
        return false;
    }
    if (!std::ifstream(FindRealPath(path.GetText()))) {
        BFErrorRecord(kMethod) << "Could not open Remap file " << file << '\n';
        return false;
    }
    BFXMLDocument document;
    if (const std::string error = ReadXMLFile(path, "preset", document); !error.empty()) {
        BFErrorRecord(kMethod) << error << '\n';
        return false;
    }
    // Elements are found by their position. Those for bloom, which this game lacks, are skipped.
    const BFXMLTag* const remap = document.GetRoot()->GetFirstChild();
    float row = mRow;
    ReadNumbers(remap, "colorremap", {&row, &mScale, &mBias, &mDesaturation});
    mRow = std::uint8_t(std::clamp(row, 0.0f, 255.0f));

    const BFXMLTag* const combine = GetNext(GetNext(remap));
    float percent = mRamp * 100;
    if (ReadNumbers(combine, "combine", {}) &&
        ReadNumbers(GetNext(combine), "timing", {&mDuration, &percent})) {
        mDuration = std::max(mDuration, 0.0f);
        mRamp = std::clamp(percent / 100, 0.0f, 1.0f);
        mIsValid = true;
    }
    return true;
}

RemapFrameSettings RemapFrameSettings::Blend(const BFRemapSettings& first, const BFRemapSettings& second,
                                             float blend)
{
    if (blend == 0 || blend == 1) { // only one preset counts
        const BFRemapSettings& only = blend == 0 ? first : second;
        return {only.mIsValid, only.mRow, only.mRow, blend, only.mScale, only.mBias, only.mDesaturation};
    }
    return {first.mIsValid || second.mIsValid,
            first.mRow,
            second.mRow,
            blend,
            std::lerp(first.mScale, second.mScale, blend),
            std::lerp(first.mBias, second.mBias, blend),
            std::lerp(first.mDesaturation, second.mDesaturation, blend)};
}
