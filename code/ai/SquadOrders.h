#pragma once

class FireTeamAI;

// Whom the player's orders reach. Null: nobody, or another machine leads them.
const FireTeamAI* FindSquadAI(); // also null while he is alone
FireTeamAI* FindHostagesAI();    // who are with him
bool IsHolding(const FireTeamAI& team);
void SetHolding(FireTeamAI& team, bool on);
bool RefusesOrders(const FireTeamAI& squad); // and says so: who climbs can do nothing else
bool CanLeadHostages();                      // in this kind of game
