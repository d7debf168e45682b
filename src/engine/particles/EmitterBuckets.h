#pragma once

// The order in which the scene draws its emitters: in groups from back to front. A group holds the emitters
// of one object, or those without an object that stand at one spot, and lives for one sort.

#include "core/base/List.h"
#include "core/math/Vector.h"

#include <optional>

class Gob;
class PartEmitter;

// Not 0 while the minigame runs: emitters are then sorted one by one, in slices of depth.
extern int g_nEmittersOldSort;

class ISortEmittersContainer {
public:
    virtual ~ISortEmittersContainer() = default;

    virtual const Vector* GetPosition() = 0;
    virtual PartEmitter** GetEmitterList() = 0;
    virtual int GetNumEmitters() = 0;
    virtual void SortInternal() = 0;

    // Only breaks ties.
    virtual const void* GetMemoryMarker() = 0;

    // The camera of the last sort.
    static inline Vector cm_vCameraPosition{};
    static inline Vector cm_vCameraLook{};
};

class GobEmitterContainer : public ISortEmittersContainer {
public:
    explicit GobEmitterContainer(Gob* object)
        : m_pObject(object) {}

    const Vector* GetPosition() override;
    PartEmitter** GetEmitterList() override { return m_lstEmitters.items; }
    int GetNumEmitters() override { return m_lstEmitters.count; }
    void SortInternal() override;
    const void* GetMemoryMarker() override { return m_pObject; }

    void AddEmitter(PartEmitter* emitter) { m_lstEmitters.Add(emitter); }
    Gob* GetGob() const { return m_pObject; }

private:
    List<PartEmitter*> m_lstEmitters;
    Gob* m_pObject;
    std::optional<Vector> m_vPosition;
};

class SingleEmitterContainer : public ISortEmittersContainer {
public:
    explicit SingleEmitterContainer(PartEmitter* emitter);

    const Vector* GetPosition() override { return &m_vPosition; }
    PartEmitter** GetEmitterList() override { return &m_pEmitter; }
    int GetNumEmitters() override { return 1; }
    void SortInternal() override {}
    const void* GetMemoryMarker() override { return m_pEmitter; }

private:
    PartEmitter* m_pEmitter;
    Vector m_vPosition;
};

class MultipleSingleEmitterContainer : public ISortEmittersContainer {
public:
    explicit MultipleSingleEmitterContainer(const Vector& position)
        : m_vPosition(position) {}

    const Vector* GetPosition() override { return &m_vPosition; }
    PartEmitter** GetEmitterList() override { return m_lstEmitters.items; }
    int GetNumEmitters() override { return m_lstEmitters.count; }
    void SortInternal() override;
    const void* GetMemoryMarker() override;

    void AddEmitter(PartEmitter* emitter) { m_lstEmitters.Add(emitter); }

private:
    List<PartEmitter*> m_lstEmitters;
    Vector m_vPosition;
};

// Comparers for qsort over pointers: below 0 when the first is drawn first.
int EmitterOrderCmp(const void* a, const void* b);
int ISortEmittersContainerCompare(const void* a, const void* b);
int SingleEmitterCompare(const void* a, const void* b);
int GobEmitterCompare(const void* a, const void* b);
