#include "platform/files/Data.h"

#include "platform/files/Paths.h"

namespace PLX {

bool PLX_Data::ReadFile(const char* path, bool terminate) {
    PLX_PathInfo info;
    if (path && PLX_GetPathInfo(path, info) && info.type == PLX_PATH_FILE) {
        const auto size = static_cast<size_t>(info.size);
        m_bytes.assign(size + (terminate ? 1 : 0), 0);
        if (PLX_ReadFile(path, m_bytes.data(), size) == size)
            return true;
    }
    m_bytes.clear();
    return false;
}

void PLX_Data::ConvertNewlines() {
    size_t out = 0;
    for (size_t in = 0; in < m_bytes.size(); ++in) {
        const bool carriageReturn = m_bytes[in] == '\r';
        if (carriageReturn && in + 1 < m_bytes.size() && m_bytes[in + 1] == '\n')
            ++in;
        m_bytes[out++] = carriageReturn ? '\n' : m_bytes[in];
    }
    m_bytes.resize(out);
}

} // namespace PLX
