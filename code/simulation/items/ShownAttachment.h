#pragma once

class BFGroupNode;
class Item;

// Shows the gun's scope or suppressor in the node that holds its model, replacing that of the previous gun.
// Shows none if `gun` is null or not a firearm.
void ShowAttachment(BFGroupNode& holder, const Item* gun);
