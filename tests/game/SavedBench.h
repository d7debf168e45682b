#pragma once

// Saving and loading, with the kit's reader and writer on the other side.

#include "core/formats/CResGFF.h"
#include "kit/formats/Gff.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <functional>

using SaveOrLoad = std::function<void(CResGFF* file, CResStruct* top)>;

inline kit::GffStruct Saved(const SaveOrLoad& save) {
    CResGFF file;
    CResStruct top;
    file.CreateGFFFile(&top, "SAV ");
    save(&file, &top);
    void* block;
    int size;
    file.WriteGFFToPointer(&block, size);
    const std::unique_ptr<char[]> bytes(static_cast<char*>(block));
    return kit::ReadGff(std::as_bytes(std::span(bytes.get(), size))).value().top;
}

// False, without a call, when the bytes are no GFF.
inline bool LoadBytes(std::span<const std::byte> bytes, const SaveOrLoad& load) {
    const TemporaryFolder folder;
    CResGFF file;
    CResStruct top;
    if (file.GetFileData(folder.Write("saved.sav", bytes).c_str()) != 0)
        return false;
    file.GetTopLevelStruct(&top);
    load(&file, &top);
    return true;
}

inline void Load(const kit::GffStruct& top, const SaveOrLoad& load) {
    EXPECT_TRUE(LoadBytes(kit::WriteGff("SAV ", top), load));
}
