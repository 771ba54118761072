// Does nothing: that it can be linked shows that the engine stands without the game.
int main() {}
