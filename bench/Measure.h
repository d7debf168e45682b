#pragma once

// Measurements: each sets our own code beside something real that does the same work, in the same run.
//
// A file under bench/ registers its rows with MEASURE. Both sides run in turns, several times; the table
// shows the best time of each, their ratio and the ratio that we aim for.
//
// The time is the clock's, or the processor's: that of all threads of the program, which other programs on
// the same machine hardly change.

#include <functional>
#include <string>

struct Comparison {
    std::string what;    // "reading a large file from an archive"
    std::string against; // "inflating the same bytes with zlib"
    std::function<void()> ours;
    std::function<void()> theirs;
    double aim = 0; // speed of ours / speed of theirs that we want at the least; 0: none
    int rounds = 7;
    bool processorTime = false;
};

// Runs both sides and adds a row to the table.
void Compare(const Comparison& comparison);

// A row with a figure that has no counterpart, such as a start-up time or a peak of memory.
void Report(const std::string& what, const std::string& figure);

class MeasureRegistration {
public:
    MeasureRegistration(const char* name, void (*run)());
};

#define MEASURE(name)                                                                                        \
    static void Measure##name();                                                                             \
    static const MeasureRegistration measureRegistration##name(#name, Measure##name);                        \
    static void Measure##name()
