import Engine

// The KeyboardLift of a chat: list the bar and the messages above it as `panels`, and they rise together.
KeyboardLift {}
