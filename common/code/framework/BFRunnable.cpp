#include "common/code/framework/BFRunnable.h"

#include <array>

void BFRunnable::Update()
{
    for (BFRunnable* child : mChildren) {
        child->Update();
    }
}

void BFRunnable::Start()
{
    BFRunnableBase::Start();
    for (BFRunnable* child : mChildren) {
        child->Start();
    }
}

void BFRunnable::Stop()
{
    BFRunnableBase::Stop();
    for (BFRunnable* child : mChildren) {
        child->Stop();
    }
}

void BFRunnable::Pause()
{
    BFRunnableBase::Pause();
    for (BFRunnable* child : mChildren) {
        child->Pause();
    }
}

void BFRunnable::Resume()
{
    BFRunnableBase::Resume();
    for (BFRunnable* child : mChildren) {
        child->Resume();
    }
}

void BFRunnable::Hold()
{
    BFRunnableBase::Hold();
    for (BFRunnable* child : mChildren) {
        child->Hold();
    }
}

void BFRunnable::Unhold()
{
    BFRunnableBase::Unhold();
    for (BFRunnable* child : mChildren) {
        child->Unhold();
    }
}

void BFRunnable::Notify(std::int32_t what)
{
    for (BFRunnable* child : mChildren) {
        child->Notify(what);
    }
}

void BFRunnable::Release()
{
    if (IsReleased()) {
        return;
    }
    BFRunnableBase::Release();
    for (BFRunnable* child : mChildren) {
        child->Release();
    }
}

int BFRunnable::Initialize()
{
    // Creators come before handlers, as the first message may already contain an object to create.
    static constexpr std::array kPhases = {&BFRunnable::InitChildren, &BFRunnable::InitCreators,
                                           &BFRunnable::InitClasses, &BFRunnable::InitHandlers,
                                           &BFRunnable::InitFinish};
    for (const auto phase : kPhases) {
        if (const int status = (this->*phase)(); status != 0) {
            return status;
        }
    }
    mInitialized = true;
    return 0;
}

void BFRunnable::AddChild(BFRunnable* child)
{
    if (mChildren.size() < kMostChildren) {
        mChildren.push_back(child);
    }
}
