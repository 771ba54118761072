#pragma once

class FireTeamAI;

// The teams that take the player's orders. Null if there are none, or if another machine controls them.
const FireTeamAI* FindSquadAI(); // also null while the player is alone
FireTeamAI* FindHostagesAI();    // those led by the player's squad
bool IsHolding(const FireTeamAI& team);
void SetHolding(FireTeamAI& team, bool on);
bool RefusesOrders(const FireTeamAI& squad); // while a ladder is in use; also tells the player
bool CanLeadHostages();                      // depends on the game type
