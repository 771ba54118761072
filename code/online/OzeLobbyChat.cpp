#include "code/online/OzeLobbyChat.h"

#include "common/code/onlineservice/client/JVChatClient.h"

void OzeLobbyChat::LogIn(std::string nickname, std::string gameTag, std::string userName, bool hasServer)
{
    mNickname = std::move(nickname);
    mGameTag = std::move(gameTag);
    mUserName = std::move(userName);
    mHasServer = hasServer;
    mState = kLogIn;
}

bool OzeLobbyChat::Step()
{
    if (mState == kLogIn) {
        mState = !mHasServer ? kNoServer : JVChatLogin(mNickname, mGameTag, mUserName) ? kTalking : kRefused;
    }
    if (mState == kNoServer) {
        mState = kEnded;
    } else if (mState == kRefused || mState == kLost) {
        JVChatClose();
        mState = kEnded;
    }
    return mState != kIdle && mState != kLogIn && JVChatStep();
}
