#pragma once

// The files of a script as resources: its byte code (ncs), its source text (nss) and its debug information
// (ndb). Each lends out the bytes while it is loaded.

#include "core/resources/CRes.h"

#include <memory>
#include <span>
#include <string_view>

class ScriptCode;

// Whether a file starts with its kind ("NCS", "NDB") and version 1.0.
bool HasScriptHeader(std::span<const char> file, std::string_view kind);

class ScriptResource : public CRes {
public:
    int OnResourceServiced() override;
    int OnResourceFreed() override;

    std::span<const char> GetBytes() const { return {m_bytes, m_byteCount}; }

protected:
    char* m_bytes = nullptr;
    uint32_t m_byteCount = 0;
};

class CResNCS : public ScriptResource {
public:
    // Translated with the first call after the file was loaded. Null when it is no compiled script.
    std::shared_ptr<const ScriptCode> GetCode();
    int OnResourceFreed() override;
    char* GetNCSDataPtr() const { return m_bytes; }
    uint32_t GetNCSSize() const { return m_byteCount; }

private:
    std::shared_ptr<const ScriptCode> m_code;
};

class CResNSS : public ScriptResource {
public:
    char* GetNSSDataPtr() const { return m_bytes; }
    uint32_t GetNSSSize() const { return m_byteCount; }
};

class CResNDB : public ScriptResource {
public:
    char* GetNDBDataPtr() const { return m_bytes; }
    uint32_t GetNDBSize() const { return m_byteCount; }
};
