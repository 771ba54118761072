#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/client/JVServicesClient.h"

namespace {
constexpr int kRequestCode = 1537;
}

std::uint32_t JVServicesClient::StartRemoteAlgorithm(std::string_view name)
{
    if (mAlgorithmUse == Use::kConnecting || mAlgorithmUse == Use::kConnected) {
        return kRemoteAlgorithmBusy;
    }
    mAlgorithmUse = Use::kIdle;
    mAlgorithmName = name.substr(0, 32);
    return kRemoteAlgorithmOk;
}

std::uint32_t JVServicesClient::RequestRemoteAlgorithm(int algorithm, std::span<const int> arguments,
                                                       JVAlgorithmDone done, std::uint32_t& request)
{
    if (mAlgorithmUse == Use::kNone || !mTable) {
        return kRemoteAlgorithmNotStarted;
    }
    mLastAlgorithmTime = JVSeconds();
    JVMessageTree values;
    for (const int value : arguments) {
        values.AddNumber(value);
    }
    request = mNextAlgorithmRequest++;
    AlgorithmRequest made{request, JVList(1, JVList(mAlgorithmName, algorithm, values)), std::move(done)};
    if (mAlgorithmUse == Use::kConnected) {
        SendAlgorithmRequest(std::move(made));
        return kRemoteAlgorithmOk;
    }
    if (mAlgorithmUse == Use::kIdle) {
        mAlgorithmUse = Use::kConnecting;
        mAlgorithmSearchTime = JVSeconds();
        FindService(kAlgorithmService);
    }
    mWaitingAlgorithms.push_back(std::move(made));
    return kRemoteAlgorithmOk;
}

void JVServicesClient::SendAlgorithmRequest(AlgorithmRequest request)
{
    const std::uint32_t number = mTable->SendRequest(kAlgorithmService, kRequestCode, request.body);
    if (number != 0) {
        mSentAlgorithms.emplace(number, std::move(request));
    } else if (request.done) {
        request.done(request.id, kRemoteAlgorithmLost, {});
    }
}

std::uint32_t JVServicesClient::PumpRemoteAlgorithm(int milliseconds)
{
    if (mAlgorithmUse == Use::kNone) {
        return kRemoteAlgorithmNotStarted;
    }
    if (mAlgorithmUse == Use::kIdle || !mTable) {
        return kRemoteAlgorithmOk;
    }
    if (mAlgorithmUse == Use::kConnecting && IsSearchLost(kAlgorithmService, mAlgorithmSearchTime)) {
        OnRemoteAlgorithmLost();
    }
    if (mAlgorithmUse == Use::kConnected) {
        for (AlgorithmRequest& request : std::exchange(mWaitingAlgorithms, {})) {
            SendAlgorithmRequest(std::move(request));
        }
    }
    mTable->PumpService(kAlgorithmService, milliseconds);
    if (JVSeconds() - mLastAlgorithmTime > kServiceIdle && HasOpenConnection()) {
        mTable->ReleaseService(kAlgorithmService);
    }
    return kRemoteAlgorithmOk;
}

void JVServicesClient::OnRemoteAlgorithmConnection(bool isConnected)
{
    if (isConnected) {
        mAlgorithmUse = Use::kConnected;
    } else {
        OnRemoteAlgorithmLost();
    }
}

void JVServicesClient::OnRemoteAlgorithmLost()
{
    mAlgorithmUse = Use::kIdle;
    mLastAlgorithmTime = 0;
    const auto tell = [](const AlgorithmRequest& request) {
        if (request.done) {
            request.done(request.id, kRemoteAlgorithmLost, {});
        }
    };
    for (const AlgorithmRequest& request : std::exchange(mWaitingAlgorithms, {})) {
        tell(request);
    }
    for (const auto& [number, request] : std::exchange(mSentAlgorithms, {})) {
        tell(request);
    }
}

void JVServicesClient::OnRemoteAlgorithmReply(JVFieldReader& in)
{
    const JVReply reply = in.TypedReply();
    const auto sent = mSentAlgorithms.extract(std::uint32_t(in.List(1).Number(2)));
    JVFieldReader data = in.List(1).List(1);
    if (!in.IsGood() || sent.empty() || !sent.mapped().done) {
        return;
    }
    const AlgorithmRequest& request = sent.mapped();
    if (!reply.IsDone()) {
        request.done(request.id, kRemoteAlgorithmServiceError | std::uint32_t(reply.error), {});
        return;
    }
    JVFieldReader lists = data.Part(1);
    JVFieldReader values = lists.Part(0);
    if (!data.IsNumber(0) || data.Number(0) != 1 || !values.IsGood()) {
        request.done(request.id, kRemoteAlgorithmBadReply, {});
        return;
    }
    std::vector<int> results;
    for (std::uint32_t i = 0; i < values.Count(); ++i) {
        results.push_back(values.IsNumber(i) ? values.Number(i) : 0);
    }
    request.done(request.id, kRemoteAlgorithmOk, results);
}

std::uint32_t JVServicesClient::EndRemoteAlgorithm()
{
    if (mAlgorithmUse == Use::kConnecting || mAlgorithmUse == Use::kConnected) {
        if (HasOpenConnection()) {
            mTable->ReleaseService(kAlgorithmService);
        }
        OnRemoteAlgorithmLost();
    }
    mAlgorithmUse = Use::kNone;
    mAlgorithmName.clear();
    return kRemoteAlgorithmOk;
}
