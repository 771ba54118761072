#include "common/code/onlineservice/client/JVClanClient.h"

#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/client/JVServicesClient.h"

namespace {
enum Code { kLogin = 1896, kLogout };
}

bool JVClanClient::Send(int code, const JVMessageTree& body)
{
    JVServiceConnectionTable* const table = mServices.GetTable();
    return table && table->HasOpenConnection() && table->SendRequest(kClanService, code, body) != 0;
}

bool JVClanClient::StartClan(std::string_view product, std::string_view text)
{
    if (!mServices.GetTable()) {
        return false;
    }
    mProduct = product.substr(0, 32);
    mText = text.substr(0, 32);
    if (!mServices.GetTable()->IsServiceReady(kClanService)) {
        mServices.FindService(kClanService);
    }
    return true;
}

bool JVClanClient::EndClan()
{
    const bool isSent = Send(kLogout, JVList(mProduct, mText, mServices.GetPlayer()));
    if (isSent) {
        mServices.GetTable()->ReleaseService(kClanService);
    }
    return isSent;
}

bool JVClanClient::PumpClan(int milliseconds)
{
    return mServices.GetTable() && mServices.GetTable()->PumpService(kClanService, milliseconds);
}

bool JVClanClient::SendLogin()
{
    return Send(kLogin, JVList(mProduct, mText, mServices.GetPlayer()));
}

bool JVClanClient::RequestClan1803(int value)
{
    return Send(1803, JVList(mServices.GetPlayer(), value));
}

bool JVClanClient::RequestClan1840(int value, std::uint8_t flag)
{
    return Send(1840, JVList(mProduct, mText, mServices.GetPlayer(), value, flag));
}

bool JVClanClient::RequestClan1904(std::string_view text)
{
    return Send(1904, JVList(mProduct, mText, text));
}

void JVClanClient::OnUnreachable(int error)
{
    JVClanRecord1896 nobody;
    nobody.clan = -1;
    mListener->OnClanLogin(kJVFail, error, nobody);
}
