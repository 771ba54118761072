#include "common/code/onlineservice/client/JVClanClient.h"
#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/client/JVServicesClient.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <limits>

namespace {

using L = JVClanListener;

std::string Text(JVFieldReader& in, std::uint32_t index, std::size_t longest)
{
    return std::string(in.Text(index, longest + 1));
}

std::int64_t Large(JVFieldReader& in, std::uint32_t index)
{
    using Limits = std::numeric_limits<std::int32_t>;
    return std::clamp<std::int64_t>(std::strtoll(Text(in, index, 15).c_str(), nullptr, 10), Limits::min(),
                                    Limits::max());
}

JVClanDate Date(JVFieldReader& in, std::uint32_t index)
{
    const std::time_t seconds = std::strtoll(Text(in, index, 15).c_str(), nullptr, 10);
    std::tm local{};
    if (!localtime_r(&seconds, &local)) {
        return {};
    }
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec};
}

void Read(JVFieldReader& in, JVClanRecord1896& record)
{
    record = {in.Number(0),    in.Number(3),   in.Number(1), in.Number(4),   in.Number(5),
              Text(in, 6, 32), Text(in, 7, 4), Large(in, 8), Text(in, 8, 15)};
}

void Read(JVFieldReader& in, JVClanRecord1803& record)
{
    record = {Text(in, 1, 32),  Text(in, 2, 32),   in.Number(3), Text(in, 4, 32), Text(in, 5, 4),
              Text(in, 6, 256), Text(in, 7, 1024), in.Bytes(14), in.Number(8),    in.Number(9),
              Date(in, 10),     Date(in, 11),      in.Number(12)};
    if (record.picture.size() != std::size_t(in.Number(13))) {
        in.Spoil();
    }
}

void Read(JVFieldReader& in, JVClanRecord1904& record)
{
    record = {Text(in, 2, 32), in.Number(1), Text(in, 3, 32), Text(in, 4, 4),
              in.Number(6),    in.Number(5), in.Number(7)};
}

void Read(JVFieldReader& in, JVClanRecord1906& record)
{
    record = {in.Number(1), Text(in, 2, 32), Text(in, 3, 4), in.Number(4), in.Number(5)};
}

void Read(JVFieldReader& in, JVClanRow1797& row)
{
    row = {in.Number(1), Date(in, 2), Text(in, 3, 256)};
}

void Read(JVFieldReader& in, JVClanRow1801& row)
{
    row = {in.Number(1), in.Number(2), in.Number(3), Date(in, 4), Date(in, 5), Text(in, 6, 32), "None", 0};
    if (row.value2 >= 42 && row.value2 <= 47) { // events that name a player
        row.text7 = Text(in, 7, 32);
    }
    if (row.value3 == 53 || row.value3 == 54) {
        row.value8 = in.Number(8);
    }
}

void Read(JVFieldReader& in, JVClanRow1802& row)
{
    row = {Text(in, 1, 32), in.Number(2), Text(in, 3, 32), Text(in, 4, 4), in.Number(5), in.Number(6)};
}

void Read(JVFieldReader& in, JVClanRow1804& row)
{
    row = {in.Number(1), Text(in, 2, 35), in.Number(4), in.Number(3),
           in.Number(5), Date(in, 6),     Date(in, 7),  in.Number(8)};
}

void Read(JVFieldReader& in, JVClanRow1840& row)
{
    row = {in.Number(1),    in.Number(2),    in.Number(3),    in.Number(4),     in.Number(5),
           Text(in, 6, 32), Text(in, 14, 4), Text(in, 9, 32), Text(in, 16, 32), Text(in, 17, 32),
           in.Number(8),    in.Number(12),   in.Number(13),   Large(in, 11),    std::uint8_t(in.Number(15))};
}

// The fields of a reply with a single record.
JVFieldReader GetRecord(JVFieldReader& in)
{
    return in.List(1).List(1).List(1).List(0);
}

struct Answer : JVReply {
    explicit Answer(JVFieldReader& in) : JVReply(in.TypedReply())
    {
        error = error < 0 ? error & 0xFFFF : error;
    }
};

template <auto kEvent> void TellPlain(JVClanListener& listener, JVFieldReader& in)
{
    const Answer answer(in);
    in.Tell(listener, kEvent, answer.kind, answer.error);
}

template <auto kEvent, std::uint32_t kField> void TellNumber(JVClanListener& listener, JVFieldReader& in)
{
    const Answer answer(in);
    const int value = answer.IsDone() ? GetRecord(in).Number(kField) : 0;
    in.Tell(listener, kEvent, answer.kind, answer.error, value);
}

template <auto kEvent> void TellTextAndNumber(JVClanListener& listener, JVFieldReader& in)
{
    const Answer answer(in);
    const auto text = answer.IsDone() ? GetRecord(in).Text(1, 33) : std::string_view();
    const int value = answer.IsDone() ? GetRecord(in).Number(0) : 0;
    in.Tell(listener, kEvent, answer.kind, answer.error, text, value);
}

template <class Record, auto kEvent> void TellRecord(JVClanListener& listener, JVFieldReader& in)
{
    const Answer answer(in);
    Record record;
    if (answer.IsDone()) {
        JVFieldReader fields = GetRecord(in);
        Read(fields, record);
    }
    in.Tell(listener, kEvent, answer.kind, answer.error, record);
}

// Reports the number of rows, then each row up to the first damaged one.
template <class TellRow>
void TellRows(JVClanListener& listener, JVFieldReader& in,
              void (JVClanListener::*listEvent)(JVReplyKind, int, int), TellRow tellRow)
{
    const Answer answer(in);
    const JVFieldReader rows = in.List(1).Part(1).Part(1);
    std::uint32_t count = 0;
    while (answer.IsDone() && rows.IsList(count)) {
        ++count;
    }
    if (!in.IsGood() || (answer.IsDone() && !rows.IsGood())) {
        return;
    }
    (listener.*listEvent)(answer.kind, answer.error, int(count));
    for (std::uint32_t i = 0; i < count; ++i) {
        JVFieldReader fields = rows.Part(i);
        if (!tellRow(fields)) {
            return;
        }
    }
}

template <class Row, auto kListEvent, auto kRowEvent>
void TellTable(JVClanListener& listener, JVFieldReader& in)
{
    TellRows(listener, in, kListEvent, [&](JVFieldReader& fields) {
        Row row;
        Read(fields, row);
        fields.Tell(listener, kRowEvent, row);
        return fields.IsGood();
    });
}

bool Contains(std::initializer_list<int> values, int value)
{
    return std::ranges::find(values, value) != values.end();
}

// Reports a piece of clan news. Its two kinds determine the event and the meaning of its fields.
bool TellNews(JVClanListener& listener, JVFieldReader& fields)
{
    JVClanRow1840 row;
    Read(fields, row);
    JVReplyKind kind = kJVSuccess;
    int error = 0;
    auto event = &L::OnClanRow1840Kind73;
    switch (row.kind) {
    case 73:
        if (Contains({27, 33}, row.subKind)) {
            row.text9 = Text(fields, 10, 32);
        } else if (Contains({28, 39, 40, 41}, row.subKind)) {
            row.text9.clear();
        } else if (Contains({36, 37, 38}, row.subKind)) {
            kind = kJVFail;
            error = row.value12;
        } else if (!Contains({21, 24, 29, 30, 42}, row.subKind)) {
            return false;
        }
        break;
    case 74:
        event = &L::OnClanRow1840Kind74;
        if (!Contains({21, 24, 30}, row.subKind)) {
            return false;
        }
        break;
    case 75:
        event = &L::OnClanRow1840Kind75;
        if (!Contains({22, 23, 25, 26, 31, 32}, row.subKind)) {
            return false;
        }
        break;
    default:
        return fields.IsGood(); // other kinds of news have no event
    }
    fields.Tell(listener, event, kind, error, row);
    return fields.IsGood();
}

struct Row {
    std::uint16_t code;
    void (*tell)(JVClanListener& listener, JVFieldReader& in);
};

constexpr Row kRows[] = {
    {1795, TellNumber<&L::OnClanReply1795, 0>},
    {1796, TellPlain<&L::OnClanReply1796>},
    {1797, TellTable<JVClanRow1797, &L::OnClanList1797, &L::OnClanRow1797>},
    {1798, TellNumber<&L::OnClanReply1798, 0>},
    {1799, TellNumber<&L::OnClanReply1799, 0>},
    {1800, TellNumber<&L::OnClanReply1800, 0>},
    {1801, TellTable<JVClanRow1801, &L::OnClanList1801, &L::OnClanRow1801>},
    {1802, TellTable<JVClanRow1802, &L::OnClanList1802, &L::OnClanRow1802>},
    {1803, TellRecord<JVClanRecord1803, &L::OnClanReply1803>},
    {1804, TellTable<JVClanRow1804, &L::OnClanList1804, &L::OnClanRow1804>},
    {1805, TellPlain<&L::OnClanReply1805>},
    {1806, TellTextAndNumber<&L::OnClanReply1806>},
    {1807, TellNumber<&L::OnClanReply1807, 0>},
    {1808, TellTextAndNumber<&L::OnClanReply1808>},
    {1809, TellNumber<&L::OnClanReply1809, 1>},
    {1810, TellPlain<&L::OnClanReply1810>},
    {1811, TellTextAndNumber<&L::OnClanReply1811>},
    {1812, TellNumber<&L::OnClanReply1812, 0>},
    {1813,
     [](JVClanListener& listener, JVFieldReader& in) {
         const Answer answer(in);
         const auto text = answer.IsDone() ? GetRecord(in).Text(1, 33) : std::string_view();
         in.Tell(listener, &L::OnClanReply1813, answer.kind, answer.error, text);
     }},
    {1814, TellNumber<&L::OnClanReply1814, 0>},
    {1840,
     [](JVClanListener& listener, JVFieldReader& in) {
         TellRows(listener, in, &L::OnClanList1840,
                  [&](JVFieldReader& fields) { return TellNews(listener, fields); });
     }},
    {1896, TellRecord<JVClanRecord1896, &L::OnClanLogin>},
    {1904, TellRecord<JVClanRecord1904, &L::OnClanReply1904>},
    {1905, TellPlain<&L::OnClanReply1905>},
    {1906, TellRecord<JVClanRecord1906, &L::OnClanReply1906>},
};

} // namespace

void JVClanClient::OnClanReply(JVFieldReader& in, std::uint16_t code)
{
    enum { kLoggedOut = 1894, kLoggedIn = 1896 };
    if (code == kLoggedOut) {
        if (mServices.HasOpenConnection()) {
            mListener->OnClanReply1894();
        }
        return;
    }
    const auto row = std::ranges::find(kRows, code, &Row::code);
    if (row != std::end(kRows)) {
        row->tell(*mListener, in);
    }
    if (code == kLoggedIn && in.IsGood() && !in.TypedReply().IsDone() && mServices.GetTable()) {
        mServices.GetTable()->ReleaseService(kClanService);
    }
}
