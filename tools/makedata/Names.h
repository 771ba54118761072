#pragma once

#include "common/code/core/records/DataRecord.h"

#include <map>

// A slip of the pen in a source must not become wrong data: names that nobody knows end the tool with a
// message.

// Ends it at once, as other threads may be deep in their work.
[[noreturn]] void EndForUnknown(const char* kind, std::string_view name);
void EndForErrors(); // from now on errors that the engine tells end it, too

// With these a form tells such errors of the names that no row has. Elements may have other readers.
inline constexpr UnknownNames kUnknownNames = {"makedata", "there is no attribute ", "there is no element "};
inline constexpr UnknownNames kUnknownAttributes = {"makedata", "there is no attribute ", nullptr};

// Ends it for an element that neither the record's form nor one of its other readers knows.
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

// What has that name.
template <class Entry>
const Entry& Find(const char* kind, const std::map<BFString, Entry>& entries, const BFString& name)
{
    const auto entry = entries.find(name);
    if (entry == entries.end()) {
        EndForUnknown(kind, name.View());
    }
    return entry->second;
}
