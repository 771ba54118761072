#pragma once

class BFGroupNode;
class Item;

// Shows the gun's scope or suppressor in the node that holds its model, in place of that of the gun before.
// Null, or another item: none.
void ShowAttachment(BFGroupNode& holder, const Item* gun);
