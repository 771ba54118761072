#pragma once

// So that saved games find the classes of behaviours by their ids.
void RegisterBehaviors();
