#include "common/code/onlineservice/client/JVRouterClient.h"

#include "common/code/onlineservice/client/JVRequests.h"

bool JVRouterClient::Connect(const std::string& host, std::uint16_t port)
{
    return mConnection &&
           mConnection->ConnectLink(host, port, 0, JVServerLink::kKeepAlive, JVServerLink::kRouter) &&
           mConnection->Secure();
}

bool JVRouterClient::Close()
{
    if (mConnection) {
        mConnection->DisconnectLink();
    }
    return mConnection != nullptr;
}

bool JVRouterClient::Login(std::string_view user, std::string_view password, std::string_view product,
                           bool flag) const
{
    return mConnection && mConnection->SendSecure(kJVLogin, JVServerLink::kRouter,
                                                  JVList(user, password, product, JVByte(flag)));
}

bool JVRouterClient::LoginWaitModule(std::string_view user) const
{
    return Send(kJVLoginWaitModule, JVList(user));
}

bool JVRouterClient::JoinWaitModule() const
{
    return Send(kJVJoinWaitModule, {});
}

bool JVRouterClient::RequestPlayerInfo(std::string_view name) const
{
    return Send(kJVPlayerInfo, JVList(name));
}

bool JVRouterClient::CreateAccount(std::string_view product, std::string_view user, std::string_view password,
                                   std::span<const std::string_view, 4> texts) const
{
    return mConnection &&
           mConnection->SendSecure(kJVNewUser, JVServerLink::kRouter,
                                   JVList(product, user, password, texts[0], texts[1], texts[2], texts[3]));
}

bool JVRouterClient::TellEvent(std::uint16_t event)
{
    using L = JVRouterListener;
    static constexpr Row<JVRouterClient> kRows[] = {
        {kJVNewUser,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnNewUser, reply.kind, reply.error);
         }},
        {kJVPlayerInfo,
         [](JVRouterClient& self, JVFieldReader& in) {
             static constexpr std::size_t kCapacities[] = {12, 16, 36, 36, 68, 132, 132};
             const JVReply reply = in.Reply();
             std::string_view texts[std::size(kCapacities)];
             for (std::uint32_t i = 0; reply.IsDone() && i < std::size(kCapacities); ++i) {
                 texts[i] = in.List(1).Text(i, kCapacities[i]);
             }
             in.Tell(self.GetListener(), &L::OnPlayerInfo, reply.kind, texts[1], texts[2], texts[3], texts[4],
                     texts[5], texts[0], texts[6], reply.error);
         }},
        {kJVLoginWaitModule,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnLoginWaitModule, reply.kind, reply.error);
         }},
        {kJVJoinWaitModule,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto host = reply.IsDone() ? in.List(1).Text(0, 132) : "";
             const int port = reply.IsDone() ? in.List(1).Word(1) : 0;
             in.Tell(self.GetListener(), &L::OnJoinWaitModule, reply.kind, host, port, reply.error);
         }},
        {kJVModifyUser,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnModifyUser, reply.kind, reply.error);
         }},
        {kJVLogin,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             in.Tell(self.GetListener(), &L::OnLogin, reply.kind, reply.error);
         }},
        {kJVSystemPage,
         [](JVRouterClient& self, JVFieldReader& in) {
             in.Event();
             const int number = in.Word(0);
             const auto text = in.Text(1, 1028);
             in.Tell(self.GetListener(), &L::OnSystemPage, number, text);
         }},
        {kJVRequest222,
         [](JVRouterClient& self, JVFieldReader& in) {
             const JVReply reply = in.Reply();
             const auto text0 = reply.IsDone() ? in.List(1).Text(0, 513) : "";
             const auto text1 = reply.IsDone() ? in.List(1).Text(1, 513) : "";
             in.Tell(self.GetListener(), &L::OnReply222, reply.kind, text0, text1, reply.error);
         }},
    };
    return Tell<JVRouterClient>(*this, kRows, event);
}

void JVRouterClient::OnRouterLost()
{
    mCurrent.reset();
    GetListener().OnRouterDisconnected();
}
