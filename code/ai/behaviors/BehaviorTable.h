#pragma once

// Lets saved games create behaviours by their class ids.
void RegisterBehaviors();
