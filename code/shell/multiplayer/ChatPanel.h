#pragma once

#include "code/shell/ShellPanel.h"

class BFLabel;
template <class T> struct BFHandlerRow;

// The chat before and after a match, with a line for typing. HUDChatPanel writes received messages into it.
class ChatPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    BFLabel& GetText();
    void Scroll(void (BFLabel::*scroll)(BFComponent* up, BFComponent* down));
    void ShowLine(bool on); // the line for typing
    void SendLine();
    void HandleChat(const BFGameMessage& message);

    static const BFHandlerRow<ChatPanel> kRows[1];
};
