#include "core/script/ScriptResources.h"

int ScriptResource::OnResourceServiced() {
    if (!GetData())
        return 0;
    m_bytes = static_cast<char*>(GetData());
    m_byteCount = GetSize();
    return 1;
}

int ScriptResource::OnResourceFreed() {
    m_bytes = nullptr;
    m_byteCount = 0;
    return 1;
}
