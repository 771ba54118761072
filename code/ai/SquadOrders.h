#pragma once

class FireTeamAI;

// Teams that take the player's orders. Null if there is none, or if another machine controls it.
const FireTeamAI* FindSquadAI(); // also null while the player is alone
FireTeamAI* FindHostagesAI();    // hostages led by the player's squad
bool IsHolding(const FireTeamAI& team);
void SetHolding(FireTeamAI& team, bool on);
bool RefusesOrders(const FireTeamAI& squad); // while a ladder is in use; the squad then answers "no"
bool CanLeadHostages();                      // depends on the game type
