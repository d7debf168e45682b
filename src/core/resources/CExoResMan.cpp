/*
 * Keeps the registered containers in one owning list per kind and derives from them a single
 * search list, in which the first table with a matching name and type wins. Adding, rereading and
 * removing tables all work on the owning lists. The search list holds raw pointers into them, so
 * OrderTables must follow whenever a table is added or destroyed. Resource objects point to
 * entries of the tables, so they must be bound anew before those entries go. GetTable leads back
 * from a resource to its container.
 */
#include "core/resources/CExoResMan.h"

#include "core/base/CExoDebug.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoPackedFile.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

CExoResMan* g_pExoResMan = nullptr;
int CExoResMan::m_sbSupressMissingResources = 0;

namespace {

// The limit holds for each kind separately.
constexpr size_t MaximumTables = 63;
constexpr uint32_t SmallMachine = 0x2000001;
constexpr uint32_t SmallBudget = 0x1000000;

uint64_t GetTotalMemory() {
    MEMORYSTATUS status{};
    GlobalMemoryStatus(&status);
    return status.dwTotalPhys;
}

// One step of the search order. Modules of any other priority are never searched.
struct SearchStep {
    uint32_t kind;
    uint32_t priority;
};
// A table is listed only if its priority equals that of its step. Within a step the order of the
// owning list counts.
constexpr SearchStep SearchOrder[] = {
    {ContainerKind::Directory, 0}, {ContainerKind::Module, 1},   {ContainerKind::ResourceImage, 0},
    {ContainerKind::Module, 2},    {ContainerKind::KeyTable, 0},
};

} // namespace

CExoResMan::CExoResMan()
    : CExoResMan(GetTotalMemory()) {}

// Half the memory is the budget: 64 MiB give 32 MiB. At SmallMachine or below it is 16 MiB. The
// cap before halving keeps the result within 32 bits. m_available starts from m_budget, so
// m_budget must stay declared before it.
CExoResMan::CExoResMan(uint64_t totalMemory)
    : m_budget(totalMemory > SmallMachine ? std::min<uint64_t>(totalMemory, UINT32_MAX) / 2 : SmallBudget)
    , m_available(m_budget)
    , m_resourceImageFolder("HD0:\\Data\\") {}

CExoResMan::~CExoResMan() {
    DumpAll();
    if (g_pExoResMan == this)
        g_pExoResMan = nullptr;
}

int CExoResMan::AddKeyTable(const CExoString& name, uint32_t kind, int background, uint32_t priority,
                            int deferred) {
    if (kind < ContainerKind::KeyTable || kind > ContainerKind::ResourceImage) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoResMan::AddKeyTable(): unknown kind");
        return 0;
    }
    // A container that is known already keeps its priority and its deferred flag; the values of
    // this call are ignored.
    if (CExoKeyTable* table = FindTable(name, kind))
        return RebuildTable(*table, background);

    TableList& tables = Tables(kind);
    if (tables.size() >= MaximumTables) {
        CExoString text;
        text.Format("ASSERT CExoResMan::AddKeyTable MaxID:64 CurrID:%i", static_cast<int>(tables.size()));
        CExoDebug::Assert(__LINE__, __FILE__, text.CStr());
        return 0;
    }
    // Takes the lowest free index: with 0, 1 and 3 in use it is 2. The ids of the entries carry
    // the index and GetTable searches by it, so two tables of a kind must never share one.
    uint32_t index = 0;
    while (std::ranges::any_of(tables, [&](auto& table) { return table->GetIndex() == index; }))
        ++index;

    auto table = std::make_unique<CExoKeyTable>(kind, name, index);
    // Other kinds need priority 0, since SearchOrder lists them with 0 and would pass over another
    // value.
    table->m_priority = kind == ContainerKind::Module ? priority : 0;
    table->m_openCount = 1;
    table->m_deferredRemoval = deferred != 0;
    // The table is built before it joins the list, so a failure leaves the manager as it was.
    if (!table->BuildNewTable(background))
        return 0;
    // The reference is taken before the move empties `table`; the object itself stays where it is.
    CExoKeyTable& added = *table;
    // Images go to the end, so the oldest is searched first. The other kinds go to the front.
    tables.insert(kind == ContainerKind::ResourceImage ? tables.end() : tables.begin(), std::move(table));
    OrderTables();
    // Folders lead the search order, so the new one may now be the first to hold a name that an
    // object got from elsewhere.
    if (kind == ContainerKind::Directory)
        TakeOverObjects(added);
    return 1;
}

// While a background load is pending, a call with `background` set changes nothing, and one
// without it finishes the load and leaves the open count alone. If finishing fails, the table is
// destroyed and the caller's reference to it is dead.
int CExoResMan::RebuildTable(CExoKeyTable& table, int background) {
    if (table.m_background) {
        if (background || table.FinishResourceImageContents())
            return 1;
        CExoDebug::Warning(__LINE__, __FILE__, "Tried to load Empty Rim or Other RIM error occured");
        DestroyTable(&table);
        return 0;
    }
    // The table in use stays when its container can't be read again. A folder may have become empty, though.
    CExoKeyTable other(table.GetKind(), table.GetName(), table.GetIndex());
    if (!other.BuildNewTable(0) && table.GetKind() != ContainerKind::Directory)
        return 0;
    // After the swap `other` owns the old contents. Objects must be moved off them here, because
    // `other` ends with this method. It was built with the same index, so the new ids fit the
    // table.
    table.SwapContents(other);
    ++table.m_openCount;
    MoveObjects(other, &table);
    TakeOverObjects(table);
    return 1;
}

// The table must be in the list of its kind, since the place found is used unchecked. `removed`
// keeps it alive past the erase until its objects have been moved, and by then the search no
// longer finds it.
void CExoResMan::DestroyTable(CExoKeyTable* table) {
    TableList& tables = Tables(table->GetKind());
    const auto place = std::ranges::find(tables, table, &std::unique_ptr<CExoKeyTable>::get);
    const auto removed = std::move(*place);
    tables.erase(place);
    OrderTables();
    MoveObjects(*removed, nullptr);
}

int CExoResMan::RemoveKeyTable(const CExoString& name, uint32_t kind) {
    CExoKeyTable* table = FindTable(name, kind);
    if (!table) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoResMan::RemoveKeyTable(): Key Table Not Found ");
        return 0;
    }
    DestroyTable(table);
    return 1;
}

void CExoResMan::DumpAll() {
    for (const uint32_t kind : {ContainerKind::Module, ContainerKind::ResourceImage, ContainerKind::Directory,
                                ContainerKind::KeyTable}) {
        // Objects are unbound before the tables are cleared, so those that outlive the manager
        // don't point to entries that are gone.
        for (auto& table : Tables(kind))
            for (CKeyTableEntry& entry : table->GetSlots())
                if (entry.resource)
                    Rebind(entry.resource, nullptr);
        Tables(kind).clear();
        // Clearing the list leaves dead pointers in m_searchedTables, so it is rebuilt after each
        // kind.
        OrderTables();
    }
}

int CExoResMan::AddFixedKeyTableFile(const CExoString& name) {
    return AddKeyTable(name, ContainerKind::KeyTable, 0, 0, 0);
}

int CExoResMan::AddResourceDirectory(const CExoString& name) {
    return AddKeyTable(name, ContainerKind::Directory, 0, 0, 0);
}

int CExoResMan::AddEncapsulatedResourceFile(const CExoString& name, uint32_t priority) {
    return AddKeyTable(name, ContainerKind::Module, 0, priority, 0);
}

int CExoResMan::RemoveFixedKeyTableFile(const CExoString& name) {
    return RemoveKeyTable(name, ContainerKind::KeyTable);
}

int CExoResMan::RemoveResourceDirectory(const CExoString& name) {
    return RemoveKeyTable(name, ContainerKind::Directory);
}

int CExoResMan::RemoveEncapsulatedResourceFile(const CExoString& name) {
    return RemoveKeyTable(name, ContainerKind::Module);
}

void CExoResMan::OrderTables() {
    m_searchedTables.clear();
    for (const auto& [kind, priority] : SearchOrder)
        for (const auto& table : Tables(kind))
            if (table->m_priority == priority)
                m_searchedTables.push_back(table.get());
}

CExoKeyTable* CExoResMan::FindTable(const CExoString& name, uint32_t kind) const {
    for (const auto& table : Tables(kind))
        if (table->GetName() == name)
            return table.get();
    return nullptr;
}

// The hash is computed once and serves all tables. `except` leaves one table out, which shows what
// would be found without it.
CExoResMan::Match CExoResMan::Find(const CResRef& name, RESTYPE type, const CExoKeyTable* except) const {
    const uint32_t hash = CExoKeyTable::Hash(name, type);
    for (CExoKeyTable* table : m_searchedTables)
        if (table != except)
            if (CKeyTableEntry* entry = table->FindKey(name, type, hash))
                return {table, entry};
    return {};
}

// Either output may be null. Without a match the ones given are set to null.
int CExoResMan::GetKeyEntry(const CResRef& name, RESTYPE type, CExoKeyTable** table, CKeyTableEntry** entry) {
    const Match match = Find(name, type);
    if (table)
        *table = match.table;
    if (entry)
        *entry = match.entry;
    return match.entry != nullptr;
}

int CExoResMan::Exists(const CResRef& name, RESTYPE type, uint32_t* kind) {
    const Match match = Find(name, type);
    if (kind)
        *kind = match.table ? match.table->GetKind() : ContainerKind::None;
    return match.entry != nullptr;
}

CExoKeyTable* CExoResMan::GetTable(const CRes* resource) {
    // Once a resource's table is gone, the index in its id may belong to another table.
    if (!resource || !resource->m_entry)
        return nullptr;
    uint32_t kind = ContainerKind::KeyTable;
    switch (ResourceId::Place(resource->m_entry->id)) {
    case ResourceId::InResourceImage:
        kind = ContainerKind::ResourceImage;
        break;
    case ResourceId::InModule:
        kind = ContainerKind::Module;
        break;
    case ResourceId::InDirectory:
        kind = ContainerKind::Directory;
        break;
    }
    // An index is unique only within its kind, so the kind is worked out from the id first.
    for (const auto& table : Tables(kind))
        if (table->GetIndex() == ResourceId::Table(resource->m_entry->id))
            return table.get();
    return nullptr;
}
