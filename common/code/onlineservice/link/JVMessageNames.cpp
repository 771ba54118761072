#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>
#include <span>

namespace {

struct Name {
    int number;
    const char* text;
};

constexpr Name kMessageTypes[] = {
    {1, "NEWUSERREQUEST"},
    {2, "CONNECTIONREQUEST"},
    {3, "PLAYERNEW"},
    {4, "DISCONNECTION"},
    {5, "PLAYERREMOVED"},
    {7, "NEWS"},
    {8, "SEARCHPLAYER"},
    {9, "REMOVEACCOUNT"},
    {11, "SERVERSLIST"},
    {13, "SESSIONLIST"},
    {15, "PLAYERLIST"},
    {16, "GETGROUPINFO"},
    {17, "GROUPINFO"},
    {18, "GETPLAYERINFO"},
    {19, "PLAYERINFO"},
    {20, "CHATALL"},
    {21, "CHATLIST"},
    {22, "CHATSESSION"},
    {24, "CHAT"},
    {26, "CREATESESSION"},
    {27, "SESSIONNEW"},
    {28, "JOINSESSION"},
    {31, "JOINNEW"},
    {32, "LEAVESESSION"},
    {33, "JOINLEAVE"},
    {34, "SESSIONREMOVE"},
    {38, "JVSUCCESS"},
    {39, "JVFAIL"},
    {40, "BEGINGAME"},
    {45, "UPDATEPLAYERINFO"},
    {48, "MASTERCHANGED"},
    {51, "UPDATESESSIONSTATE"},
    {52, "URGENTMESSAGE"},
    {54, "NEWWAITMODULE"},
    {55, "KILLMODULE"},
    {58, "STILLALIVE"},
    {59, "PING"},
    {60, "PLAYERKICK"},
    {61, "PLAYERMUTE"},
    {62, "ALLOWGAME"},
    {63, "FORBIDGAME"},
    {64, "GAMELIST"},
    {65, "UPDATEADVERTISMEMENTS"},
    {66, "UPDATENEWS"},
    {67, "VERSIONLIST"},
    {68, "UPDATEVERSIONS"},
    {70, "UPDATEDISTANTROUTERS"},
    {71, "ADMINLOGIN"},
    {72, "STAT_PLAYER"},
    {73, "STAT_GAME"},
    {74, "UPDATEFRIEND"},
    {75, "ADDFRIEND"},
    {76, "DELFRIEND"},
    {77, "LOGINWAITMODULE"},
    {78, "LOGINFRIENDS"},
    {79, "ADDIGNOREFRIEND"},
    {80, "DELIGNOREFRIEND"},
    {81, "STATUSCHANGE"},
    {82, "JOINARENA"},
    {83, "LEAVEARENA"},
    {84, "IGNORELIST"},
    {85, "IGNOREFRIEND"},
    {86, "GETARENA"},
    {87, "GETSESSION"},
    {88, "PAGEPLAYER"},
    {89, "FRIENDLIST"},
    {90, "PEERMSG"},
    {91, "PEERPLAYER"},
    {92, "DISCONNECTFRIENDS"},
    {93, "JOINWAITMODULE"},
    {94, "LOGINSESSION"},
    {95, "DISCONNECTSESSION"},
    {96, "PLAYERDISCONNECT"},
    {97, "ADVERTISEMENT"},
    {98, "MODIFYUSER"},
    {99, "STARTGAME"},
    {100, "CHANGEVERSION"},
    {101, "PAGER"},
    {102, "LOGIN"},
    {103, "PHOTO"},
    {104, "LOGINARENA"},
    {106, "SQLCREATE"},
    {107, "SQLSELECT"},
    {108, "SQLDELETE"},
    {109, "SQLSET"},
    {110, "SQLSTAT"},
    {111, "SQLQUERY"},
    {127, "ROUTEURLIST"},
    {131, "DISTANCEVECTOR"},
    {132, "WRAPPEDMESSAGE"},
    {133, "CHANGEFRIEND"},
    {134, "NEWRELFRIEND"},
    {135, "DELRELFRIEND"},
    {136, "NEWIGNOREFRIEND"},
    {137, "DELETEIGNOREFRIEND"},
    {138, "ARENACONNECTION"},
    {139, "ARENADISCONNECTION"},
    {140, "ARENAWAITMODULE"},
    {141, "ARENANEW"},
    {143, "NEWBASICGROUP"},
    {144, "ARENAREMOVED"},
    {145, "DELETEBASICGROUP"},
    {146, "SESSIONSBEGIN"},
    {148, "GROUPDATA"},
    {151, "ARENA_MESSAGE"},
    {157, "ARENALISTREQUEST"},
    {158, "ROUTERPLAYERNEW"},
    {159, "BASEGROUPREQUEST"},
    {166, "UPDATEPLAYERPING"},
    {169, "UPDATEGROUPSIZE"},
    {179, "SLEEP"},
    {180, "WAKEUP"},
    {181, "SYSTEMPAGE"},
    {189, "SESSIONOPEN"},
    {190, "SESSIONCLOSE"},
    {192, "LOGINCLANMANAGER"},
    {193, "DISCONNECTCLANMANAGER"},
    {194, "CLANMANAGERPAGE"},
    {195, "UPDATECLANPLAYER"},
    {196, "PLAYERCLANS"},
    {199, "GETPERSISTANTGROUPINFO"},
    {202, "UPDATEGROUPPING"},
    {203, "DEFERREDGAMESTARTED"},
    {205, "BEGINCLIENTHOSTGAME"},
    {209, "LOBBY_MSG"},
    {210, "LOBBYSERVERLOGIN"},
    {211, "SETGROUPSZDATA"},
    {212, "GROUPSZDATA"},
};

constexpr Name kRoutings[] = {{1, "SENDTOOTHERPLAYERS"},
                              {2, "SENDTOPLAYERGROUP"},
                              {3, "SENDTOPLAYER"},
                              {4, "SENDTOSERVER"},
                              {5, "SENDTOALLPLAYERS"}};

constexpr Name kEvents[] = {{239, "EVENT_PLAYERINFOS"}, {240, "EVENT_SERVERTIME"}, {241, "EVENT_NEWMASTER"},
                            {242, "EVENT_PLAYERLEFT"},  {243, "EVENT_NEWPLAYER"},  {249, "EVENT_OWNID"},
                            {250, "EVENT_REGISTER"}};

std::string FindName(std::span<const Name> names, int number)
{
    const auto found = std::ranges::find(names, number, &Name::number);
    return found != names.end() ? found->text : std::to_string(number);
}

} // namespace

std::string JVMessageTypeName(std::uint8_t type)
{
    return FindName(kMessageTypes, type);
}

std::string JVRoutingName(std::uint8_t code)
{
    return FindName(kRoutings, code);
}

std::string JVEventName(std::uint8_t event)
{
    return FindName(kEvents, event);
}
