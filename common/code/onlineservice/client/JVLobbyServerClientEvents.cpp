#include "common/code/onlineservice/client/JVLobbyServerClient.h"

namespace {

using L = JVLobbyListener;
constexpr std::size_t kNameCapacity = 16, kPlayerCapacity = 36, kTextCapacity = 129, kAddressCapacity = 132;

std::vector<std::byte> Copy(std::span<const std::byte> bytes)
{
    return {bytes.begin(), bytes.end()};
}

// The fields of a reply. On failure, the error code precedes them and shifts them by one.
struct Answer {
    explicit Answer(JVFieldReader& in)
        : reply(in.TypedReply()), kind(reply.kind), error(reply.error), fields(in.List(1).List(1)),
          shift(reply.IsDone() ? 0 : 1)
    {
    }
    int Number(std::uint32_t index) { return fields.Number(index + shift); }
    std::string_view Text(std::uint32_t index, std::size_t capacity)
    {
        return fields.Text(index + shift, capacity);
    }
    std::string_view OptionalText(std::uint32_t index, std::size_t capacity)
    {
        return fields.OptionalText(index + shift, capacity);
    }

    JVReply reply;
    JVReplyKind kind;
    int error;
    JVFieldReader fields;
    std::uint32_t shift;
};

JVGroupRecord ReadGroup(JVFieldReader& in)
{
    JVGroupRecord group;
    group.isFull = in.Short(0) != 0;
    group.name = in.Text(1, 33);
    group.id = in.Number(2);
    group.server = in.Number(3);
    group.value4 = in.Number(4);
    group.value5 = in.Number(5);
    group.value6 = in.Short(6);
    group.text7 = in.Text(7, kNameCapacity);
    group.text8 = in.Text(8, kAddressCapacity);
    group.product = in.Text(9, 99);
    group.info = Copy(in.Bytes(10));
    group.value11 = in.Number(11);
    group.places = in.Number(12);
    group.players = in.Number(13);
    if (group.isFull) {
        group.value14 = in.Number(14);
        group.value15 = in.Number(15);
        group.text16 = in.Text(16, 36);
        group.text17 = in.Text(17, 36);
        group.text18 = in.Text(18, kAddressCapacity);
        group.text19 = in.Text(19, kAddressCapacity);
    }
    return group;
}

// Replies that only report a group.
template <auto kEvent> void TellGroupAnswer(JVLobbyServerClient& self, JVFieldReader& in)
{
    Answer answer(in);
    const int group = answer.Number(0);
    in.Tell(self.GetListener(), kEvent, answer.kind, answer.error, group, in.GetOrigin());
}

// Replies with a group and a text, which the listener receives first.
template <auto kEvent> void TellTextAnswer(JVLobbyServerClient& self, JVFieldReader& in)
{
    Answer answer(in);
    const int group = answer.Number(0);
    const auto text = answer.OptionalText(1, kTextCapacity);
    in.Tell(self.GetListener(), kEvent, answer.kind, answer.error, text, group, in.GetOrigin());
}

template <auto kEvent> void TellNamedAnswer(JVLobbyServerClient& self, JVFieldReader& in)
{
    Answer answer(in);
    const int group = answer.Number(0);
    const auto name = answer.Text(1, kNameCapacity);
    in.Tell(self.GetListener(), kEvent, answer.kind, answer.error, group, in.GetOrigin(), name);
}

template <auto kEvent> void TellTwoNumbers(JVLobbyServerClient& self, JVFieldReader& in)
{
    JVFieldReader fields = in.List(1);
    const int group = fields.Number(0), number = fields.Number(1);
    in.Tell(self.GetListener(), kEvent, group, in.GetOrigin(), number);
}

template <auto kEvent> void TellGroupText(JVLobbyServerClient& self, JVFieldReader& in)
{
    JVFieldReader fields = in.List(1);
    const int group = fields.Number(0);
    const auto text = fields.Text(1, kTextCapacity);
    in.Tell(self.GetListener(), kEvent, group, in.GetOrigin(), text);
}

} // namespace

struct JVLobbyServerClient::Events {
    // Also registers the group as one that this player may use.
    static JVGroupRecord ReadKnownGroup(JVLobbyServerClient& self, JVFieldReader& in)
    {
        JVGroupRecord group = ReadGroup(in);
        if (in.IsGood() && self.mTable) {
            self.mTable->AddGroup(group.id, group.server);
        }
        return group;
    }

    static void TellOpened(JVLobbyServerClient& self, JVFieldReader& in) // event 12
    {
        const JVReply reply = in.TypedReply();
        JVFieldReader fields = in.List(1).List(1);
        const int group = reply.IsDone() ? fields.Number(0) : 0;
        const auto name = fields.Text(1, 36);
        const int server = reply.IsDone() ? fields.Number(2) : 0;
        if (reply.IsDone() && in.IsGood() && self.mTable) {
            self.mTable->AddGroup(group, server);
        }
        in.Tell(self.GetListener(), &L::OnLobbyReply12, reply.kind, reply.error, name, group, server);
    }

    static void TellPlayerCame(JVLobbyServerClient& self, JVFieldReader& in) // event 50
    {
        JVFieldReader fields = in.List(1);
        JVLobbyPlayer player;
        player.name = fields.Text(0, kPlayerCapacity);
        player.flag = fields.Char(1) != 0;
        player.groups = {fields.Number(2)};
        player.server = in.GetOrigin();
        player.outerAddress = fields.Text(3, kAddressCapacity);
        player.innerAddress = fields.Text(4, kAddressCapacity);
        player.block = Copy(fields.Bytes(5));
        player.isNew = true;
        player.shortB = fields.IsNumber(6) ? fields.Short(6) : 0;
        in.Tell(self.GetListener(), &L::OnLobbyPlayer, player);
    }

    static void TellGroupContent(JVLobbyServerClient& self, JVFieldReader& in) // event 53
    {
        enum Flag { kOwnRecord = 0x40, kPlayers = 0x80, kGroups = 0x100 };
        JVFieldReader fields = in.List(1);
        const int group = fields.Number(0), flags = fields.Number(1);
        int server = in.GetOrigin(); // the last record's server applies to the players
        if (!in.IsGood()) {
            return;
        }
        if (flags & kOwnRecord) {
            JVFieldReader part = fields.Part(2);
            const JVGroupRecord record = ReadKnownGroup(self, part);
            server = part.IsGood() ? record.server : server;
            part.Tell(self.GetListener(), record.isFull ? &L::OnGroupInfo : &L::OnGroupInfoShort, record);
        }
        const JVFieldReader groups = fields.Part(3);
        for (std::uint32_t i = 0; flags & kGroups && i < groups.Count(); ++i) {
            JVFieldReader part = groups.Part(i);
            const JVGroupRecord record = ReadKnownGroup(self, part);
            server = part.IsGood() ? record.server : server;
            part.Tell(self.GetListener(), record.isFull ? &L::OnGroupRecord : &L::OnGroupRecordShort, record);
        }
        const JVFieldReader players = fields.Part(4);
        for (std::uint32_t i = 0; flags & kPlayers && i < players.Count(); ++i) {
            JVFieldReader part = players.Part(i);
            JVLobbyPlayer player;
            player.name = part.Text(0, kPlayerCapacity);
            player.flag = part.Char(1) != 0;
            player.outerAddress = part.Text(2, kAddressCapacity);
            player.innerAddress = part.Text(3, kAddressCapacity);
            player.block = Copy(part.Bytes(4));
            player.groups = {group};
            JVFieldReader others = part.List(5);
            for (std::uint32_t j = 0; others.IsNumber(j); ++j) {
                player.groups.push_back(others.Number(j));
            }
            player.server = server;
            player.shortA = part.IsNumber(6) ? std::uint16_t(part.Short(6)) : 65535;
            player.shortB = part.Short(7);
            part.Tell(self.GetListener(), &L::OnLobbyPlayer, player);
        }
    }

    static void TellGroupFound(JVLobbyServerClient& self, JVFieldReader& in) // event 54
    {
        JVFieldReader fields = in.List(1);
        const JVGroupRecord record = ReadKnownGroup(self, fields);
        if (!record.isFull) {
            in.Tell(self.GetListener(), &L::OnGroupRecordShort, record);
        } else if (self.PassesFilter(record.product)) {
            in.Tell(self.GetListener(), &L::OnGroupRecord, record);
        }
    }

    static void TellGroupClosed(JVLobbyServerClient& self, JVFieldReader& in) // event 55
    {
        const int group = in.List(1).Number(0);
        if (self.mTable && in.IsGood()) {
            self.mTable->RemoveGroup(group, in.GetOrigin());
            self.GetListener().OnLobbyGroupClosed(group, in.GetOrigin());
        }
    }

    static void TellResults(JVLobbyServerClient& self, JVFieldReader& in) // event 71
    {
        constexpr int kNoEntries = 65;
        JVFieldReader fields = in.List(1);
        const int number = fields.Number(0);
        auto kind = JVReplyKind(fields.Char(1));
        JVFieldReader table = fields.List(2);
        std::vector<JVLobbyEntry> entries;
        int result = 0;
        if (kind == kJVSuccess) {
            bool isWhole = table.Count() > 0;
            for (std::uint32_t i = 0; isWhole && i < table.Count(); ++i) {
                JVFieldReader part = table.Part(i);
                JVLobbyEntry& entry = entries.emplace_back();
                entry.name = part.Text(0, 33);
                JVFieldReader values = part.List(1);
                for (std::uint32_t j = 0; j < values.Count(); ++j) {
                    entry.values.push_back(values.Number(j));
                }
                isWhole = part.IsGood();
            }
            if (!isWhole) {
                entries.clear();
                kind = kJVFail;
                result = kNoEntries;
            }
        } else {
            result = table.Number(0);
        }
        in.Tell(self.GetListener(), &L::OnLobbyEvent71, number, kind, result, entries);
    }
};

bool JVLobbyServerClient::TellEvent(std::uint16_t event)
{
    using Self = JVLobbyServerClient;
    static constexpr Row<Self> kRows[] = {
        {6, [](Self& self,
               JVFieldReader& in) { in.Tell(self.GetListener(), &L::OnLobbyEvent6, in.GetOrigin()); }},
        {8, TellGroupAnswer<&L::OnLobbyReply8>},
        {9,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1).List(1);
             const int error = fields.Number(0), number = fields.Number(1);
             in.Tell(self.GetListener(), &L::OnLobbyReply9, kJVFail, error, number);
         }},
        {10,
         [](Self& self, JVFieldReader& in) {
             Answer answer(in);
             const int group = answer.Number(0);
             const auto name = answer.Text(1, kNameCapacity);
             in.Tell(self.GetListener(), &L::OnLobbyReply10, answer.kind, answer.error, name, group,
                     in.GetOrigin());
         }},
        {12, Events::TellOpened},
        {14,
         [](Self& self, JVFieldReader& in) {
             Answer answer(in);
             const int first = answer.Number(0), second = answer.reply.IsDone() ? answer.Number(1) : 0;
             in.Tell(self.GetListener(), &L::OnLobbyReply14, answer.kind, answer.error, first, in.GetOrigin(),
                     second);
         }},
        {15, TellGroupAnswer<&L::OnLobbyReply15>},
        {17, TellGroupAnswer<&L::OnLobbyReply17>},
        {18,
         [](Self& self, JVFieldReader& in) {
             if (self.mIsInLobby) {
                 self.GetListener().OnLobbyServerClosed(in.GetOrigin());
             }
         }},
        {21,
         [](Self& self, JVFieldReader& in) {
             const JVReply reply = in.TypedReply();
             in.Tell(self.GetListener(), &L::OnLobbyLogin, reply.kind, reply.error);
         }},
        {23, TellTextAnswer<&L::OnLobbyReply23>},
        {24, TellTextAnswer<&L::OnLobbyReply24>},
        {27,
         [](Self& self, JVFieldReader& in) {
             Answer answer(in);
             const auto text = answer.Text(0, kNameCapacity);
             const int number = answer.Number(1);
             in.Tell(self.GetListener(), &L::OnLobbyReply27, answer.kind, answer.error, text, number,
                     in.GetOrigin());
         }},
        {30,
         [](Self& self, JVFieldReader& in) {
             Answer answer(in);
             const int group = answer.Number(0);
             in.Tell(self.GetListener(), &L::OnLobbyReply30, answer.kind, answer.error, group);
         }},
        {31, TellGroupAnswer<&L::OnLobbyReply31>},
        {32,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const int group = fields.Number(0);
             for (std::uint32_t i = 1; in.IsGood() && fields.IsList(i); ++i) {
                 JVFieldReader entry = fields.List(i);
                 const auto name = entry.Text(0, kNameCapacity);
                 const int number = entry.Short(1);
                 in.Tell(self.GetListener(), &L::OnLobbyEvent32, group, in.GetOrigin(), name, number);
             }
         }},
        {33, TellGroupAnswer<&L::OnLobbyReply33>},
        {36, TellNamedAnswer<&L::OnLobbyReply36>},
        {40, TellNamedAnswer<&L::OnLobbyReply40>},
        {41, TellGroupAnswer<&L::OnLobbyReply41>},
        {42,
         [](Self& self, JVFieldReader& in) {
             const JVReply reply = in.TypedReply();
             in.Tell(self.GetListener(), &L::OnLobbyReply42, reply.kind, reply.error);
         }},
        {45, TellGroupAnswer<&L::OnLobbyReply45>},
        {46,
         [](Self& self, JVFieldReader& in) {
             Answer answer(in);
             const int group = answer.Number(0);
             const auto data = answer.reply.IsDone() ? answer.fields.Bytes(1) : std::span<const std::byte>();
             in.Tell(self.GetListener(), &L::OnLobbyReply46, answer.kind, answer.error, data, group,
                     in.GetOrigin());
         }},
        {50, Events::TellPlayerCame},
        {51,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const auto name = fields.Text(0, 33);
             for (std::uint32_t i = 1; fields.IsNumber(i); ++i) {
                 const int group = fields.Number(i);
                 in.Tell(self.GetListener(), &L::OnLobbyEvent51, name, group, in.GetOrigin());
             }
         }},
        {53, Events::TellGroupContent},
        {54, Events::TellGroupFound},
        {55, Events::TellGroupClosed},
        {56,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const int group = fields.Number(0), number = fields.Short(2);
             const auto data = fields.Bytes(1);
             const auto text3 = fields.Text(3, kAddressCapacity), text4 = fields.Text(4, kAddressCapacity);
             in.Tell(self.GetListener(), &L::OnLobbyEvent56, group, in.GetOrigin(), data, text3, text4,
                     number);
         }},
        {57, TellTwoNumbers<&L::OnLobbyEvent57>},
        {59,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const int group = fields.Number(0);
             const auto text1 = fields.Text(1, kNameCapacity);
             const auto text2 = fields.OptionalText(2, kTextCapacity);
             const auto text3 = fields.OptionalText(3, kTextCapacity);
             in.Tell(self.GetListener(), &L::OnLobbyEvent59, group, in.GetOrigin(), text1, text2, text3);
         }},
        {61, TellGroupText<&L::OnLobbyEvent61>},
        {62, TellTwoNumbers<&L::OnLobbyEvent62>},
        {63, TellGroupText<&L::OnLobbyEvent63>},
        {64,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const int group = fields.Number(0);
             for (std::uint32_t i = 1; in.IsGood() && fields.IsNumber(i); ++i) {
                 const auto name = fields.Text(i, kNameCapacity);
                 in.Tell(self.GetListener(), &L::OnLobbyEvent64, group, in.GetOrigin(), name);
             }
         }},
        {65,
         [](Self& self, JVFieldReader& in) {
             const int group = in.List(1).Number(0);
             in.Tell(self.GetListener(), &L::OnLobbyEvent65, group, in.GetOrigin());
         }},
        {66,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const auto name = fields.Text(0, kNameCapacity);
             const auto block = fields.Bytes(1);
             in.Tell(self.GetListener(), &L::OnLobbyEvent66, name, block);
         }},
        {69,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const auto text = fields.Text(0, kNameCapacity);
             const int number = fields.Short(1);
             in.Tell(self.GetListener(), &L::OnLobbyEvent69, text, number);
         }},
        {71, Events::TellResults},
        {106,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const auto text = fields.Text(0, kNameCapacity);
             for (std::uint32_t i = 1; fields.IsList(i); ++i) {
                 JVFieldReader entry = fields.Part(i);
                 const int number0 = entry.Number(0), number1 = entry.Number(1);
                 if (!entry.IsGood()) {
                     break;
                 }
                 in.Tell(self.GetListener(), &L::OnLobbyEvent106, text, number1, number0);
             }
             in.Tell(self.GetListener(), &L::OnLobbyEvent106, text, 0, 0); // marks the end
         }},
        {151,
         [](Self& self, JVFieldReader& in) {
             JVFieldReader fields = in.List(1);
             const int group = fields.Number(0);
             for (std::uint32_t i = 1; in.IsGood() && fields.IsList(i); ++i) {
                 JVFieldReader entry = fields.List(i);
                 const auto name = entry.Text(0, kPlayerCapacity);
                 const bool flag = entry.Char(1) != 0;
                 in.Tell(self.GetListener(), &L::OnLobbyEvent151, group, in.GetOrigin(), name, flag);
             }
         }},
    };
    return Tell<JVLobbyServerClient>(*this, kRows, event);
}
