/*
 * Measures what it costs to demand and release a resource that is already in memory, against a
 * look-up in a hash map. The names go into containers on disk, the manager gets their key table,
 * and every object is demanded once before the clock runs. Both comparisons then walk the same
 * shuffled orders and add to one sum, which keeps the results in use.
 */
#include "bench/Measure.h"
#include "bench/Workplace.h"
#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CRes.h"
#include "core/resources/CResRef.h"
#include "kit/formats/Containers.h"

#include <algorithm>
#include <memory>
#include <random>
#include <unordered_map>

namespace {

// Count must be a multiple of PerFile, since WriteContainers fills whole files: 50,000 names make
// five, data0.bif to data4.bif. With 45,000, the last file would ask for names past the end.
constexpr int Count = 50'000;
constexpr int PerFile = 10'000;

// A key table with all the resources.
void WriteContainers(const std::vector<std::string>& names) {
    std::vector<kit::BifFile> files;
    for (int i = 0; i < Count; i += PerFile) {
        auto& file = files.emplace_back("data" + std::to_string(i / PerFile) + ".bif");
        for (int n = i; n < i + PerFile; ++n)
            file.resources.emplace_back(names[n], RESTYPE_TXT, kit::ToBytes(names[n]));
        Workplace::Write(file.name, kit::WriteBif(file.resources));
    }
    Workplace::Write("many.key", kit::WriteKeyTable(files));
}

} // namespace

MEASURE(Resources) {
    const Workplace workplace;
    std::mt19937 random(1);

    std::vector<std::string> names;
    for (int i = 0; i < Count; ++i)
        names.push_back("RESOURCE" + std::to_string(i));
    WriteContainers(names);

    CExoBase base;
    // The globals point to locals of this function, so they are cleared again before it ends.
    g_pExoBase = &base;
    CExoResMan resources(uint64_t{1} << 30);
    g_pExoResMan = &resources;
    resources.AddFixedKeyTableFile("HD0:many");

    std::vector<std::unique_ptr<CRes>> objects;
    std::unordered_map<std::string, CRes*> map;
    for (const auto& name : names) {
        objects.push_back(std::make_unique<CRes>());
        resources.SetResObject(name.c_str(), RESTYPE_TXT, objects.back().get());
        // The first demand brings the data in, so that the timed ones find it cached.
        objects.back()->Demand();
        objects.back()->Release();
        map[name] = objects.back().get();
    }

    // Each round asks in an order of its own.
    std::vector<std::vector<int>> orders(8);
    for (auto& order : orders) {
        for (int i = 0; i < Count; ++i)
            order.push_back(i);
        std::ranges::shuffle(order, random);
    }
    int round = 0;
    // Both sides draw on one counter, so neither walks the order that the other has just used. The
    // ninth call starts again with the first order.
    const auto nextOrder = [&]() -> const std::vector<int>& { return orders[round++ % orders.size()]; };
    // Made beforehand, so that the second comparison times the search and not the making of its
    // keys.
    std::vector<CResRef> references;
    for (const auto& name : names)
        references.emplace_back(name.c_str());
    size_t sum = 0;
    const auto lookUp = [&] {
        for (const int i : nextOrder())
            sum += map.find(names[i])->second->GetSize();
    };
    Compare({
        .what = "demanding and releasing one of 50,000 cached resources",
        .against = "a look-up in std::unordered_map",
        .ours =
            [&] {
                for (const int i : nextOrder()) {
                    sum += objects[i]->Demand() != nullptr;
                    objects[i]->Release();
                }
            },
        .theirs = lookUp,
        .aim = 1 / 1.5,
        .rounds = 51,
        .processorTime = true,
    });
    Compare({
        .what = "the same, found by name first",
        .against = "a look-up in std::unordered_map",
        .ours =
            [&] {
                for (const int i : nextOrder()) {
                    CRes* resource = resources.GetResObject(references[i], RESTYPE_TXT);
                    sum += resource->Demand() != nullptr;
                    resource->Release();
                    resources.ReleaseResObject(resource);
                }
            },
        .theirs = lookUp,
        .aim = 1 / 1.5,
        .rounds = 51,
        .processorTime = true,
    });
    if (sum == 0)
        Report("resources", "none was found");

    // The objects go first, while the manager they were set in still stands.
    objects.clear();
    resources.DumpAll();
    g_pExoResMan = nullptr;
    g_pExoBase = nullptr;
}
