/*
 * Writes one line to stderr for a message or a plain text if its level reaches the filter's
 * threshold. A message must also pass the filter's set of ids, and then either its whole content
 * is printed or, for certain types and codes, just the name of its type. Both decisions look into
 * the body of lobby messages, where the code is an element of the tree. Nothing is kept between
 * calls; the filter belongs to the caller.
 */
#include "common/code/onlineservice/link/JVMessageTrace.h"

#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>
#include <cstdio>
#include <optional>

namespace {

// The code of a lobby message, which may follow a name.
std::optional<std::uint16_t> GetLobbyCode(const JVMessageTree& tree)
{
    std::int16_t code = 0;
    const JVMessageTree* inner = nullptr;
    if (tree.GetShort(code, 0) || (tree.GetList(inner, 1) && inner->GetShort(code, 0))) {
        return std::uint16_t(code);
    }
    return std::nullopt;
}

bool IsWanted(const JVTraceFilter& filter, const JVMessage& message)
{
    if (filter.ids.empty()) {
        return true;
    }
    if (!filter.ids.contains(message.GetTypeId())) {
        return false;
    }
    // A lobby message must pass a second test, for its code: the set {209, 8} lets code 8 through,
    // but not 10. The check of the kind comes first because only a tree message may be cast below.
    if (message.GetTypeId() != kJVLobbyMessage || message.GetKind() != JVMessageKind::Tree) {
        return true;
    }
    const auto code = GetLobbyCode(static_cast<const JVTreeMessage&>(message).GetTree());
    return code && filter.ids.contains(*code);
}

// Messages with accounts, logins, tickets or game passwords: only their type is traced.
bool IsSecret(const JVMessage& message)
{
    static constexpr std::uint8_t kTypes[] = {1, 77, 93, 98, 102};
    static constexpr std::uint16_t kLobbyCodes[] = {12, 24};
    // Raw messages have no tree, so they must leave before the cast.
    if (message.GetKind() == JVMessageKind::Raw) {
        return false;
    }
    const JVMessageTree& tree = static_cast<const JVTreeMessage&>(message).GetTree();
    std::byte request{};
    switch (message.GetTypeId()) {
    case kJVSuccess:
    case kJVFail:
        // A reply starts with the type of the request as a single byte. The reply to a listed
        // request is treated like the request itself, so a success for 93 shows only its type.
        return tree.GetBinaryExact({&request, 1}, 0) && std::ranges::count(kTypes, std::uint8_t(request)) > 0;
    case kJVLobbyMessage:
        // Without a code the value is 0, which is not in the list.
        return std::ranges::count(kLobbyCodes, GetLobbyCode(tree).value_or(0)) > 0;
    default:
        return std::ranges::count(kTypes, message.GetTypeId()) > 0;
    }
}

std::string InBrackets(std::string_view text)
{
    return '[' + std::string(text) + ']';
}

} // namespace

void JVTraceMessage(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                    std::string_view direction, const JVMessage& message)
{
    // The level is compared first, so a message below the threshold costs no look into its tree.
    if (level < filter.threshold || !IsWanted(filter, message)) {
        return;
    }
    std::string line = InBrackets(direction) + ' ' + InBrackets(label.empty() ? fallback : label) + ' ';
    if (IsSecret(message)) {
        // The line break is added here, while DumpToString ends its text with its own.
        line += InBrackets(JVMessageTypeName(message.GetTypeId())) + '\n';
    } else {
        message.DumpToString(line);
    }
    std::fputs(line.c_str(), stderr);
}

void JVTraceText(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                 std::string_view text, std::string_view detail)
{
    // Only the threshold counts here, as a plain text has no type to look up in the ids.
    if (level >= filter.threshold) {
        const std::string line = InBrackets(text) + ' ' + InBrackets(label.empty() ? fallback : label) + ' ' +
                                 InBrackets(detail) + '\n';
        std::fputs(line.c_str(), stderr);
    }
}
