#pragma once

#include "common/code/onlineservice/crypto/JVCrypto.h"
#include "common/code/onlineservice/link/JVTcpStream.h"

#include <functional>
#include <map>
#include <string>

// Chat commands, for Send and OnCommand.
enum JVChatCommand {
    kJVChatOther = 0, // listens to commands without a listener of their own
    kJVChatNick = 3,
    kJVChatPass = 5,
    kJVChatQuit = 6,
    kJVChatUser = 8,
    kJVChatJoin = 12,
    kJVChatPart = 17,
    kJVChatPrivate = 54,
    kJVChatPing = 71,
    kJVChatPong = 72
};

// Exchanges lines of text with the service's chat server, encrypted with a shared key. Only one client can
// exist at a time; the functions below use it.
class JVChatClient : public JVTcpStream {
public:
    using Parameters = std::vector<std::string>; // 15 at most
    using Callback = std::function<void(const std::string& sender, const Parameters& parameters)>;
    using LineCallback =
        std::function<void(const std::string& sender, const std::string& command, const Parameters&)>;

    explicit JVChatClient(JVInput key);
    ~JVChatClient();
    JVChatClient(const JVChatClient&) = delete;
    JVChatClient& operator=(const JVChatClient&) = delete;
    static JVChatClient* Get();

    bool Login(std::string_view password, std::string_view nickname, std::string_view userName,
               std::string_view displayName);
    bool Send(int command, std::span<const std::string_view> parameters);
    bool Pump(); // false once the connection is lost
    void Close();

    const std::string& GetNickname() const { return mNickname; }
    void OnLine(LineCallback callback) { mOnLine = std::move(callback); }
    void OnReply(int number, Callback callback) { mOnReply[number] = std::move(callback); }
    void OnCommand(int command, Callback callback) { mOnCommand[command] = std::move(callback); }

private:
    void HandleLine(std::string_view line);
    void Dispatch(const std::string& sender, const std::string& command, const Parameters& parameters);

    JVCipher* mCipher;
    std::string mNickname, mUserName;
    LineCallback mOnLine;
    std::map<int, Callback> mOnReply, mOnCommand; // 0: the fallback
};

// These return false if there is no chat client.
bool JVChatLogin(std::string_view nickname, std::string_view userName, std::string_view displayName);
bool JVChatStep();
bool JVChatClose();
