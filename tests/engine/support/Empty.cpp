// Replaced by the real fixture.
