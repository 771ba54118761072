/*
 * Moves options between members and XML attributes, driven by the list that GetOptions returns.
 * Each entry points at a member, and the pointer's type selects the Parse or Write overload
 * through std::visit. Secrets take a detour through Open when loading and Close when saving.
 * TakeChanges uses the same lists to merge edits from one pair of groups into another group.
 */
#include "common/code/framework/BFOptionGroup.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLTag.h"
#include "platform/os/System.h"

#include <algorithm>

namespace {

void Parse(const BFString& text, const BFOption&, bool& value)
{
    // Any text other than exactly "true" counts as false.
    value = text == "true";
}

void Parse(const BFString& text, const BFOption& option, int& value)
{
    // Clamping comes before the narrowing to int; with a range of 0 to 10, 25 becomes 10 and -3
    // becomes 0.
    value = int(std::clamp<std::int64_t>(ParseInt(text), option.lowest, option.highest));
}

void Parse(const BFString& text, const BFOption&, float& value)
{
    value = ParseFloat(text);
}

void Parse(const BFString& text, const BFOption&, BFString& value)
{
    value = text;
}

void Write(BFXMLTag& tag, const char* name, bool value)
{
    tag.AddAttribute(name, value ? "true" : "false");
}

void Write(BFXMLTag& tag, const char* name, int value)
{
    tag.AddAttributeInt(name, value);
}

void Write(BFXMLTag& tag, const char* name, float value)
{
    tag.AddAttributeFloat(name, value);
}

void Write(BFXMLTag& tag, const char* name, const BFString& value)
{
    tag.AddAttribute(name, value);
}

BFString Open(const BFString& text)
{
    std::string secret;
    return Unprotect(text, secret) ? BFString(secret) : text; // older files store it as plain text
}

BFString Close(const char* name, const BFString& secret)
{
    // An empty secret skips encryption, so empty text for a secret that isn't empty means that
    // Protect failed. The caller then gets the empty text, not the readable secret.
    const std::string text = secret.IsEmpty() ? std::string() : Protect(secret);
    if (text.empty() && !secret.IsEmpty()) {
        BFErrorRecord("BFOptionGroup::Save") << "Could not encrypt " << name << ", left out\n";
    }
    return text;
}

} // namespace

void BFOptionGroup::Load(const BFXMLTag& tag)
{
    for (const BFOption& option : GetOptions()) {
        BFString text;
        if (tag.GetAttribute(option.name, text)) {
            text = option.isSecret ? Open(text) : text;
            std::visit([&](auto* value) { Parse(text, option, *value); }, option.value);
        }
    }
}

void BFOptionGroup::Save(BFXMLTag& tag)
{
    for (const BFOption& option : GetOptions()) {
        if (option.isSecret) {
            // A secret must be a BFString, as std::get throws for any other pointer type.
            Write(tag, option.name, Close(option.name, *std::get<BFString*>(option.value)));
        } else {
            std::visit([&](const auto* value) { Write(tag, option.name, *value); }, option.value);
        }
    }
}

void BFOptionGroup::TakeChanges(BFOptionGroup& before, BFOptionGroup& now)
{
    // Entries are matched by index, so the three lists need the same order and types.
    const std::vector<BFOption> own = GetOptions(), old = before.GetOptions(), fresh = now.GetOptions();
    for (std::size_t i = 0; i < own.size(); ++i) {
        std::visit(
            [&]<class T>(T* value) {
                // Only differences between before and now are copied. If a value went from 5 to 7,
                // an own value of 3 becomes 7; if it stayed 5, the 3 is kept.
                if (const T& changed = *std::get<T*>(fresh[i].value);
                    changed != *std::get<T*>(old[i].value)) {
                    *value = changed;
                }
            },
            own[i].value);
    }
}
