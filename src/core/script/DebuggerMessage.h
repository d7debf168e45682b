/*
 * Builds a message as bytes: the command, then a letter and the data for each argument, and a
 * closing letter that Send adds.
 */
#pragma once

// One message to the debugger's window, with its arguments in their order.

#include "core/script/CVirtualMachineCmdImplementer.h"

#include <cstdint>
#include <string>
#include <string_view>

class DebuggerMessage {
public:
    explicit DebuggerMessage(std::string_view command)
        : m_bytes(command) {}

    DebuggerMessage& Integer(int32_t value) {
        m_bytes += 'i';
        Number(value);
        return *this;
    }

    // Longer texts are cut.
    DebuggerMessage& Text(std::string_view text, size_t longest = 4080) {
        // Cut first, so that the length written matches the text.
        text = text.substr(0, longest);
        m_bytes += 's';
        Number(static_cast<int32_t>(text.size()));
        m_bytes += text;
        return *this;
    }

    // Call it once: a second call would append another closing letter.
    void Send(CVirtualMachineCmdImplementer& window) {
        m_bytes += 'e';
        window.DebugGUISendMessageTo(m_bytes.data(), static_cast<int>(m_bytes.size()));
    }

private:
    // Highest byte first: 258 becomes 0, 0, 1, 2.
    void Number(int32_t value) {
        for (int shift = 24; shift >= 0; shift -= 8)
            m_bytes += static_cast<char>(value >> shift);
    }

    std::string m_bytes;
};
