#include "code/shell/multiplayer/OnlineAccount.h"

#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/framework/BFBaseOptions.h"

BFString GetAccountName()
{
    if (const OzeLobbyClient* const client = OzeLobbyClient::Get(); client && client->IsSignedIn()) {
        return client->GetUserName();
    }
    BFString name;
    OzeDataMgr::Get()->GetUserProfile().GetCurrentAccountName(name);
    return name;
}

void UseAccountName()
{
    BFString& own = OzeStateMgr::Get()->GetOptions()->mMultiplayer.mPlayerName;
    if (const BFString name = GetAccountName();
        !name.IsEmpty() && own == BFMultiplayerOptions().mPlayerName) {
        own = name;
    }
}
