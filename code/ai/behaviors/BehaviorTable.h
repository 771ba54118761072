#pragma once

// Lets saved games create behaviours by their class IDs.
void RegisterBehaviors();
