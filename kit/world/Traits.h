#pragma once

// Turns the lines under an object, or those of an area, into fields. README.md lists them.

#include "kit/compilers/Table.h"
#include "kit/compilers/Texts.h"
#include "kit/formats/Gff.h"

namespace kit::world {

// One bit each, so that a trait can belong to several.
enum Kind : unsigned {
    Creature = 1 << 0,
    Placeable = 1 << 1,
    Trigger = 1 << 2,
    Waypoint = 1 << 3,
    Store = 1 << 4,
    Sound = 1 << 5,
    Crowd = 1 << 6,
    Camera = 1 << 7,
    Area = 1 << 8,
};

class TraitReader {
public:
    explicit TraitReader(Job& job)
        : m_job(job)
        , m_texts(job)
        , m_rows(job) {}

    // A trait replaces what an earlier line has set, and adds to lists. Refuses one that the kind lacks.
    void Read(Kind kind, const SourceLine& line, GffStruct& fields);

private:
    bool ReadSimple(Kind kind, const SourceLine& line, GffStruct& fields);
    void ReadScript(const SourceLine& line, GffStruct& fields);
    void ReadField(const SourceLine& line, GffStruct& fields);
    void ReadFaction(const SourceLine& line, GffStruct& fields);
    void ReadStyle(const SourceLine& line, GffStruct& fields);
    void ReadItem(const SourceLine& line, GffStruct& fields);
    void ReadPrice(const SourceLine& line, GffStruct& fields);
    void ReadReward(const SourceLine& line, GffStruct& fields);
    void ReadWay(const SourceLine& line, GffStruct& fields);
    void ReadWalkTo(const SourceLine& line, GffStruct& fields);
    void ReadPassable(const SourceLine& line, GffStruct& fields);
    void ReadBox(const SourceLine& line, GffStruct& fields);
    void ReadOutline(const SourceLine& line, GffStruct& fields);
    void ReadCombat(const SourceLine& line, GffStruct& fields);
    void ReadNote(const SourceLine& line, GffStruct& fields);
    void ReadMap(const SourceLine& line, GffStruct& fields);
    void ReadSoundEnvironment(const SourceLine& line, GffStruct& fields);

    Job& m_job;
    TextNumbers m_texts;
    RowNumbers m_rows;
};

} // namespace kit::world
