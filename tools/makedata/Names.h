#pragma once

#include "common/code/core/records/DataRecord.h"

#include <map>

// A typo in a source must not become wrong data: unknown names end the tool with a message.

// Exits without cleaning up, as other threads may still be working.
[[noreturn]] void EndForUnknown(const char* kind, std::string_view name);
void EndForErrors(); // from now on errors that the engine logs end the tool, too

// For the records' forms. The second ignores unknown elements, because other code may read them.
inline constexpr UnknownNames kUnknownNames = {"makedata", "there is no attribute ", "there is no element "};
inline constexpr UnknownNames kUnknownAttributes = {"makedata", "there is no attribute ", nullptr};

// Ends the tool at an element that neither the record's form nor any other reader knows.
template <class Record>
void CheckElements(const BFXMLTag& tag, std::initializer_list<std::string_view> others)
{
    const auto& own = Record::kForm.elements;
    for (const BFXMLTag& child : tag.Children()) {
        const std::string_view name = child.GetName().View();
        if (std::ranges::find(own, name, &Element<Record>::name) == own.end() &&
            std::ranges::find(others, name) == others.end()) {
            EndForUnknown("element", name);
        }
    }
}

// Ends the tool if there is no such entry.
template <class Entry>
const Entry& Find(const char* kind, const std::map<BFString, Entry>& entries, const BFString& name)
{
    const auto entry = entries.find(name);
    if (entry == entries.end()) {
        EndForUnknown(kind, name.View());
    }
    return entry->second;
}
