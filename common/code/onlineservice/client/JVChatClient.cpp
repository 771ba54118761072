#include "common/code/onlineservice/client/JVChatClient.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace {

constexpr std::size_t kMostParameters = 15;
constexpr std::string_view kLineEnd = "\r\n";
constexpr int kFirstError = 400; // replies from this number on are errors

JVChatClient* sClient = nullptr;

struct Keyword {
    int command;
    std::string_view text;
    bool isHeard = false; // whether the server also sends this command
};
constexpr Keyword kKeywords[] = {
    {1, "AWAY", true},     {2, "ERROR", true},    {3, "NICK", true},  {4, "OPER"},
    {5, "PASS"},           {6, "QUIT", true},     {7, "SQUIT"},       {8, "USER"},
    {11, "INVITE", true},  {12, "JOIN", true},    {13, "KICK", true}, {14, "LIST"},
    {15, "MODE", true},    {16, "NAME"},          {17, "PART", true}, {18, "TOPIC", true},
    {21, "ADMIN"},         {22, "DNS"},           {23, "HASH"},       {24, "HELP"},
    {25, "INFO"},          {26, "MOTD"},          {27, "LINKS"},      {28, "LUSERS"},
    {29, "MAP"},           {30, "STATS"},         {31, "TIME"},       {32, "TRACE"},
    {33, "VERSION"},       {41, "CONNECT"},       {42, "CONNECT"},    {43, "DIE"},
    {44, "GLINE"},         {45, "KILL", true},    {46, "REHASH"},     {47, "RESTART"},
    {48, "SETTIME"},       {51, "CNOTICE"},       {52, "CPRIVMSG"},   {53, "NOTICE", true},
    {54, "PRIVMSG", true}, {55, "SILENCE", true}, {56, "WALLCHOPS"},  {57, "WALLOPS", true},
    {61, "ISON"},          {62, "USERHOST"},      {63, "USERIP"},     {64, "WHO"},
    {65, "WHOIS"},         {66, "WHOWAS"},        {71, "PING", true}, {72, "PONG", true},
    {73, "RPING"},         {74, "UPING"},         {75, "AUTH", true}, {76, "IAM", true},
};

std::string_view TakeWord(std::string_view& text)
{
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    return word;
}

std::string_view SkipBlanks(std::string_view text)
{
    return text.substr(std::min(text.size(), text.find_first_not_of(' ')));
}

// Only the last parameter may contain spaces; it is cut if the line gets too long. Empty on failure.
std::string BuildLine(int command, std::span<const std::string_view> parameters)
{
    constexpr std::size_t kLongestLine = 510;
    const auto keyword = std::ranges::find(kKeywords, command, &Keyword::command);
    if (keyword == std::end(kKeywords) || parameters.size() > kMostParameters) {
        return {};
    }
    std::string line(keyword->text);
    line += ' ';
    if (!parameters.empty()) {
        for (const std::string_view parameter : parameters.first(parameters.size() - 1)) {
            line.append(parameter) += ' ';
        }
    }
    if (line.size() >= kLongestLine) {
        return {};
    }
    if (!parameters.empty()) {
        (line += ':').append(parameters.back());
        line.resize(std::min(line.size(), kLongestLine));
    }
    return line.append(kLineEnd);
}

} // namespace

JVChatClient::JVChatClient(JVInput key) : mCipher(JVCipherCreate(kJVBlowfish, key))
{
    sClient = this;
}

JVChatClient::~JVChatClient()
{
    sClient = nullptr;
    JVCipherFree(mCipher);
}

JVChatClient* JVChatClient::Get()
{
    return sClient;
}

bool JVChatClient::Login(std::string_view password, std::string_view nickname, std::string_view userName,
                         std::string_view displayName)
{
    constexpr std::size_t kLongestNickname = 9;
    if (!password.empty()) {
        Send(kJVChatPass, std::array{password});
    }
    if (nickname.empty() || userName.empty()) {
        return false;
    }
    Send(kJVChatNick, std::array{nickname});
    Send(kJVChatUser, std::array<std::string_view, 4>{userName, "+i", "0", displayName});
    mNickname = nickname.substr(0, kLongestNickname);
    mUserName = userName;
    return true;
}

bool JVChatClient::Send(int command, std::span<const std::string_view> parameters)
{
    constexpr std::size_t kHeader = 2, kLargest = 8190;
    const std::string line = IsConnected() ? BuildLine(command, parameters) : std::string();
    if (line.empty()) {
        return false;
    }
    const JVInput plain = std::as_bytes(std::span(line));
    std::uint32_t length = 0;
    JVCipherEncrypt(mCipher, plain, nullptr, length);
    JVBytes frame(kHeader + length);
    if (length > kLargest || !JVCipherEncrypt(mCipher, plain, &frame[kHeader], length)) {
        return false;
    }
    frame[0] = std::byte(length >> 8);
    frame[1] = std::byte(length);
    SendNow(std::span(frame).first(kHeader + length));
    return true;
}

bool JVChatClient::Pump()
{
    constexpr std::size_t kHeader = 2, kLargest = 8192;
    if (!IsConnected() || !PumpReceive()) {
        return false;
    }
    JVByteQueue& queue = GetReceived();
    while (queue.GetCount() > kHeader) {
        const auto bytes = queue.View();
        const std::size_t length = std::size_t(bytes[0]) << 8 | std::size_t(bytes[1]);
        if (bytes.size() < kHeader + length) {
            break; // the rest hasn't arrived yet
        }
        std::array<char, kLargest> text;
        std::uint32_t size = text.size();
        const bool isWhole = JVCipherDecrypt(mCipher, bytes.subspan(kHeader, length),
                                             std::as_writable_bytes(std::span(text)).data(), size);
        queue.Drop(kHeader + length);
        if (!isWhole) {
            return false;
        }
        std::string_view lines(text.data(), size);
        for (std::size_t end; (end = lines.find(kLineEnd)) != std::string_view::npos;) {
            HandleLine(lines.substr(0, end));
            lines.remove_prefix(end + kLineEnd.size());
        }
    }
    return true;
}

void JVChatClient::Close()
{
    if (IsConnected()) {
        Disconnect();
    }
}

// ":sender command parameter parameter :the last one, with spaces"
void JVChatClient::HandleLine(std::string_view line)
{
    line = SkipBlanks(line);
    std::string sender;
    if (line.starts_with(':')) {
        if (line.find(' ') == std::string_view::npos) {
            return;
        }
        line.remove_prefix(1);
        sender = TakeWord(line);
        sender = sender.substr(0, sender.find('!')); // removes the user's host name
    }
    line = SkipBlanks(line);
    const std::string command(TakeWord(line));
    if (command.empty()) {
        return;
    }
    Parameters parameters;
    for (line = SkipBlanks(line); !line.empty() && parameters.size() < kMostParameters;
         line = SkipBlanks(line)) {
        if (line.starts_with(':')) {
            parameters.emplace_back(line.substr(1));
            break;
        }
        parameters.emplace_back(TakeWord(line));
    }
    Dispatch(sender, command, parameters);
}

void JVChatClient::Dispatch(const std::string& sender, const std::string& command,
                            const Parameters& parameters)
{
    const auto call = [&](const std::map<int, Callback>& callbacks, int number) {
        const auto found = callbacks.find(number);
        const bool isThere = found != callbacks.end() && found->second;
        if (isThere) {
            found->second(sender, parameters);
        }
        return isThere;
    };
    if (mOnLine) {
        mOnLine(sender, command, parameters);
    }
    int reply = 0;
    std::from_chars(command.data(), command.data() + command.size(), reply);
    if (reply != 0) {
        if (!call(mOnReply, reply) && reply < kFirstError && !call(mOnReply, 0)) {
            call(mOnReply, kFirstError);
        }
        return;
    }
    const auto keyword = std::ranges::find_if(
        kKeywords, [&command](const Keyword& word) { return word.isHeard && word.text == command; });
    const int number = keyword == std::end(kKeywords) ? int(kJVChatOther) : keyword->command;
    if (number == kJVChatNick && sender == mNickname && !parameters.empty()) {
        mNickname = parameters.front();
    } else if (number == kJVChatPing && !parameters.empty()) {
        Send(kJVChatPong, std::array<std::string_view, 1>{parameters.front()});
    } else if (!call(mOnCommand, number)) {
        call(mOnCommand, kJVChatOther);
    }
}

bool JVChatLogin(std::string_view nickname, std::string_view userName, std::string_view displayName)
{
    return sClient && sClient->Login({}, nickname, userName, displayName);
}

bool JVChatStep()
{
    if (!sClient) {
        return false;
    }
    const bool isThere = sClient->Pump();
    if (!isThere) {
        sClient->Close();
    }
    return isThere;
}

bool JVChatClose()
{
    if (sClient) {
        sClient->Close();
    }
    return sClient != nullptr;
}
