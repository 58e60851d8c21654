import Engine

// The KeyboardLift of a comment's input.
KeyboardLift {}
