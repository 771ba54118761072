#include "common/code/core/records/FieldValue.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/FieldWays.h"

int Vocabulary::Find(std::string_view name, int old) const
{
    for (int i = 0; i < int(names.size()) && names[std::size_t(i)]; ++i) {
        const std::string_view known = names[std::size_t(i)];
        if (exact ? name == known : EqualsAnyCase(name, known)) {
            return i;
        }
    }
    return unknown == kKeep ? old : unknown;
}

int Vocabulary::Check(std::uint32_t number, int old) const
{
    if (number < names.size() && names[number]) {
        return int(number);
    }
    return unknown == kKeep ? old : unknown;
}

const char* Vocabulary::GetName(std::uint32_t value) const
{
    return value < names.size() && names[value] ? names[value] : "unknown"; // reads back as unknown
}

void LowerCase::Parse(const BFString& text, BFString& value)
{
    value = text;
    value.MakeLower();
}

void FilePath::Parse(const BFString& text, BFString& value)
{
    value = MakeFilePath(text);
}
