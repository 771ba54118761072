#include "common/code/onlineservice/client/JVFriendsClient.h"

#include "common/code/onlineservice/client/JVRequests.h"

namespace {

constexpr std::size_t kNameCapacity = 16;

// Replies about ignored people are reported as a single result code.
std::int32_t GetResult(const JVReply& reply, bool isAdding)
{
    enum : std::uint32_t {
        kDone = 0x02250000,
        kFailed = 0x82254005,
        kFailed13 = 0x82256221,
        kFailed14 = 0x8225621A
    };
    if (reply.IsDone()) {
        return kDone;
    }
    return std::int32_t(reply.error == 13 ? kFailed13 : reply.error == 14 && isAdding ? kFailed14 : kFailed);
}

// The reply to a failed request contains the name one list deeper.
std::string_view GetIgnoredName(JVFieldReader& in, const JVReply& reply)
{
    return reply.IsDone() ? in.List(1).Text(0, kNameCapacity) : in.List(1).List(1).Text(0, kNameCapacity);
}

std::string_view GetPagedName(JVFieldReader& in, const JVReply& reply)
{
    return reply.IsDone() ? in.Text(1, kNameCapacity) : in.List(1).Text(1, kNameCapacity);
}

} // namespace

bool JVFriendsClient::Login(int status, int mode) const
{
    return Send(kJVLoginFriends, JVList(JVWord(status), JVWord(mode)));
}

bool JVFriendsClient::Disconnect() const
{
    return Send(kJVDisconnectFriends, {});
}

bool JVFriendsClient::AddFriend(std::string_view name, std::string_view text, int value) const
{
    return Send(kJVAddFriend, JVList(name, text, JVWord(value)));
}

bool JVFriendsClient::RemoveFriend(std::string_view name) const
{
    return Send(kJVDelFriend, JVList(name));
}

bool JVFriendsClient::RequestFriendList() const
{
    return Send(kJVFriendList, {});
}

bool JVFriendsClient::SendPeerMessage(std::string_view name, std::span<const std::byte> data) const
{
    return Send(kJVPeerPlayer, JVList(name, JVList(JVWord(int(data.size())), data)));
}

bool JVFriendsClient::ChangeStatus(int status, int mode) const
{
    return Send(kJVStatusChange, JVList(JVWord(status), JVWord(mode)));
}

bool JVFriendsClient::TellEvent(std::uint16_t event)
{
    using L = JVFriendsListener;
    static constexpr Row<JVFriendsClient> kRows[] = {
        {kJVSearchPlayer,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             std::string_view name, text;
             int number = 0;
             if (reply.IsDone()) {
                 name = in.List(1).Text(0, kNameCapacity);
                 number = in.List(1).Word(1);
                 text = in.List(1).OptionalText(2, 132);
             }
             in.Tell(self.GetListener(), &L::OnSearchPlayer, reply.kind, reply.error, name, number, text);
         }},
        {kJVUpdateFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             in.Event();
             const auto name = in.Text(0, kNameCapacity);
             const int number1 = in.Word(1);
             const auto text2 = in.Text(2, 36);
             const int number3 = in.Word(3), number4 = in.Word(4);
             const auto text5 = in.OptionalText(5, 132);
             in.Tell(self.GetListener(), &L::OnUpdateFriend, name, number1, text2, number3, number4, text5);
         }},
        {kJVAddFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = reply.IsDone() ? in.Text(1, kNameCapacity) : "";
             in.Tell(self.GetListener(), &L::OnAddFriend, reply.kind, reply.error, name);
         }},
        {kJVDelFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = reply.IsDone() ? in.Text(1, kNameCapacity) : "";
             in.Tell(self.GetListener(), &L::OnDelFriend, reply.kind, reply.error, name);
         }},
        {kJVLoginFriends,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnLoginFriends, reply.kind, reply.error);
         }},
        {kJVAddIgnoreFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = GetIgnoredName(in, reply);
             in.Tell(self.GetListener(), &L::OnAddIgnoreFriend, GetResult(reply, true), name);
         }},
        {kJVDelIgnoreFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = GetIgnoredName(in, reply);
             in.Tell(self.GetListener(), &L::OnDelIgnoreFriend, GetResult(reply, false), name);
         }},
        {kJVStatusChange,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnStatusChange, reply.kind, reply.error);
         }},
        {kJVIgnoreList,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnIgnoreList, GetResult(reply, false));
         }},
        {kJVIgnoreFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             in.Event();
             const auto name = in.Text(0, kNameCapacity);
             in.Tell(self.GetListener(), &L::OnIgnoreFriend, name);
         }},
        {kJVPagePlayer,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = GetPagedName(in, reply);
             in.Tell(self.GetListener(), &L::OnPagePlayer, reply.kind, reply.error, name);
         }},
        {kJVFriendList,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnFriendList, reply.kind, reply.error);
         }},
        {kJVPeerMsg,
         [](JVFriendsClient& self, JVFieldReader& in) {
             in.Event();
             const auto sender = in.Text(0, kNameCapacity);
             const int size = in.List(1).Word(0);
             const auto data = in.List(1).Bytes(1);
             if (data.size() != std::size_t(size)) {
                 in.Spoil();
             }
             in.Tell(self.GetListener(), &L::OnPeerMsg, sender, data);
         }},
        {kJVPeerPlayer,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto name = GetPagedName(in, reply);
             in.Tell(self.GetListener(), &L::OnPeerPlayer, reply.kind, reply.error, name);
         }},
        {kJVPager,
         [](JVFriendsClient& self, JVFieldReader& in) {
             in.Event();
             const auto text0 = in.Text(0, kNameCapacity);
             const auto text1 = in.Text(1, 1028);
             const auto text2 = in.Text(2, kNameCapacity);
             in.Tell(self.GetListener(), &L::OnPager, text0, text1, text2);
         }},
        {kJVChangeFriend,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnChangeFriend, reply.kind, reply.error);
         }},
        {kJVRequest152,
         [](JVFriendsClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             std::string_view texts[3];
             if (reply.IsDone()) {
                 texts[0] = in.List(1).Text(0, 16);
                 texts[1] = in.List(1).Text(1, 36);
                 texts[2] = in.List(1).Text(2, 1024);
             }
             in.Tell(self.GetListener(), &L::OnReply152, reply.kind, reply.error, texts[0], texts[1],
                     texts[2]);
         }},
    };
    return Tell<JVFriendsClient>(*this, kRows, event);
}
