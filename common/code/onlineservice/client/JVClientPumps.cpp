#include "common/code/onlineservice/client/JVClient.h"
#include "common/code/onlineservice/client/JVClientCore.h"

bool JVClient::PumpRouter(int receiving, int telling)
{
    mCore->CheckConnections();
    if (!mCore->IsRouterConnected()) {
        return false;
    }
    mCore->ReceivePending(JVClientCore::kFromRouter, receiving);
    mCore->TellEvents(mCore->routerQueue, mCore->router, telling);
    return true;
}

bool JVClient::PumpFriends(int receiving, int telling)
{
    mCore->CheckConnections();
    if (!mCore->IsRouterConnected()) {
        return false;
    }
    mCore->ReceivePending(JVClientCore::kFromRouter, receiving);
    mCore->TellEvents(mCore->friendsQueue, mCore->friends, telling);
    return true;
}

bool JVClient::PumpLobby(int receiving, int telling)
{
    if (!mCore->IsLobbyConnected()) {
        return false;
    }
    mCore->CheckConnections();
    mCore->ReceivePending(JVClientCore::kFromLobby, receiving);
    return mCore->TellLobbyEvents(telling);
}

bool JVClient::PumpServerSearch(int receiving, int telling)
{
    mCore->CheckConnections();
    if (!mCore->IsRouterConnected()) {
        return false;
    }
    mCore->ReceivePending(JVClientCore::kFromRouter, receiving);
    mCore->TellEvents(mCore->searchQueue, mCore->search, telling);
    return true;
}

bool JVClient::PumpLadder(int receiving, int telling)
{
    mCore->services.PumpLadder(receiving);
    return mCore->PumpServices(receiving, telling);
}

std::uint32_t JVClient::PumpRemoteAlgorithm(int receiving, int telling)
{
    const std::uint32_t result = mCore->services.PumpRemoteAlgorithm(receiving / 2);
    if (result == kRemoteAlgorithmOk) {
        mCore->PumpServices(receiving / 2, telling);
    }
    return result;
}

bool JVClient::PumpClan(int receiving, int telling)
{
    mCore->clans.PumpClan(receiving);
    return mCore->PumpServices(receiving, telling);
}
