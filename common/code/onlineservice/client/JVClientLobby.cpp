#include "common/code/onlineservice/client/JVClient.h"
#include "common/code/onlineservice/client/JVClientCore.h"

bool JVClient::LobbyLogin(std::string_view product, std::uint8_t mode, std::int16_t value)
{
    return mCore->LobbyLogin(product, mode != 0, value);
}

bool JVClient::LobbyDisconnect()
{
    return mCore->lobby.Disconnect();
}

bool JVClient::LobbyRequest8(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 8, JVList(group));
}

bool JVClient::LobbyRequest10(int group, int server, std::string_view textA, std::string_view textB)
{
    return mCore->lobby.SendLobbyRequest(group, server, 10, JVList(group, textA, textB));
}

bool JVClient::LobbyRequest12(int group, int server, std::string_view name, std::string_view password,
                              std::int16_t type, std::int16_t places, std::int16_t value,
                              std::span<const std::byte> info, std::span<const std::byte> block,
                              std::string_view product, std::string_view textD, std::string_view textE)
{
    return mCore->lobby.SendLobbyRequest(
        group, server, 12,
        JVList(group, name, password, type, places, value, info, product, textD, textE, block));
}

bool JVClient::LobbyRequest15(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 15, JVList(group));
}

bool JVClient::LobbyRequest17(int group, int server, int mode, bool isForSquads)
{
    return mCore->lobby.SendLobbyRequest(group, server, 17, JVList(group, mode, isForSquads));
}

bool JVClient::LobbyRequest23(int group, int server, std::string_view text, int number)
{
    return mCore->lobby.SendLobbyRequest(group, server, 23, JVList(group, text, number));
}

bool JVClient::LobbyRequest24(int group, int server, std::string_view password, bool flag,
                              std::string_view text, int number)
{
    return mCore->lobby.SendLobbyRequest(group, server, 24, JVList(group, password, number, flag, text));
}

// The body contains a mask of the changed fields, then only those. The flags have a mask of their own.
bool JVClient::LobbyRequest31(int group, int server, const JVGroupUpdate& update)
{
    enum Field {
        kFlag2 = 0x2,
        kFlag3 = 0x4,
        kNumber1 = 0x8,
        kNumber2 = 0x10,
        kText = 0x20,
        kInfo = 0x40,
        kFlag1 = 0x200,
        kData2 = 0x400
    };
    int mask = 0, flags = 0;
    const auto addFlag = [&](int state, Field field, int flag) {
        mask |= state >= 0 ? field : 0;
        flags |= state > 0 ? flag : 0;
    };
    addFlag(update.flag1, kFlag1, 0x4000);
    addFlag(update.flag2, kFlag2, 0x10);
    addFlag(update.flag3, kFlag3, 0x800);
    mask |= update.number1 >= 0 ? kNumber1 : 0;
    mask |= update.number2 >= 0 ? kNumber2 : 0;
    mask |= update.text ? kText : 0;
    mask |= update.info.data() ? kInfo : 0;
    mask |= update.data2.data() ? kData2 : 0;

    JVMessageTree body = JVList(group, mask);
    if (mask & (kFlag1 | kFlag2 | kFlag3)) {
        body.AddNumber(flags);
    }
    if (mask & kNumber1) {
        body.AddNumber(update.number1);
    }
    if (mask & kNumber2) {
        body.AddNumber(update.number2);
    }
    if (mask & kText) {
        body.AddString(update.text);
    }
    if (mask & kInfo) {
        body.AddBinary(update.info);
    }
    if (mask & kData2) {
        body.AddBinary(update.data2);
    }
    return mCore->lobby.SendLobbyRequest(group, server, 31, body);
}

bool JVClient::LobbyRequest33(int group, int server, std::span<const std::byte> data, std::uint16_t port,
                              const char* address)
{
    return mCore->lobby.SendLobbyRequest(
        group, server, 33, JVList(group, data, port, address ? std::string(address) : mCore->localAddress));
}

bool JVClient::LobbyRequest34(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 34, JVList(group));
}

bool JVClient::LobbyRequest42(int group, int server, std::span<const std::byte> block)
{
    return mCore->lobby.SendLobbyRequest(group, server, 42, JVList(block));
}

bool JVClient::LobbyRequest44(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 44, JVList(group));
}

bool JVClient::LobbyRequest45(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 45, JVList(group));
}

bool JVClient::LobbyRequest70(int group, int server)
{
    return mCore->lobby.SendLobbyRequest(group, server, 70, JVList(group));
}

bool JVClient::CreateGameResults(int match)
{
    const bool isFree = !mCore->results;
    if (isFree) {
        mCore->results.emplace(match);
    }
    return isFree;
}

bool JVClient::SetGameResult(std::string_view player, std::uint32_t column, int value)
{
    if (mCore->results) {
        mCore->results->SetField(player, column, value);
    }
    return mCore->results.has_value();
}

bool JVClient::SubmitGameResults(int group, int server)
{
    return mCore->results && mCore->lobby.SendGameResults(group, server, mCore->results->Serialize());
}

bool JVClient::DeleteGameResults()
{
    const bool isThere = mCore->results.has_value();
    mCore->results.reset();
    return isThere;
}
