// Linking this empty program shows that the engine doesn't need the game.
int main() {}
