// Replaced by the first real source file of the engine.
