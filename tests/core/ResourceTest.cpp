/*
 * Points the globals to the test's own base and resource manager, and clears them when the test
 * ends.
 */
#include "ResourceTest.h"

ResourceTest::ResourceTest() {
    m_folder.Enter();
    g_pExoBase = &m_base;
    g_pExoResMan = &m_resources;
    m_base.m_aliasList.Add("SAVE", "saves");
    m_assertions.clear();
    g_pAssertionBox = [](const char* text) { m_assertions.emplace_back(text); };
}

ResourceTest::~ResourceTest() {
    m_resources.DumpAll();
    g_pExoBase = nullptr;
    g_pExoResMan = nullptr;
}
