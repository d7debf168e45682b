/*
 * Checks what a device hands out: its swap chain, back buffer, depth surface and queries. The
 * first two tests use these objects while a bench is alive, the third after it is gone. References
 * taken by a test are released by that test, because the bench fails it when something still holds
 * the device.
 */
#include "DeviceBench.h"

TEST(DeviceChildrenPictures, TheSwapChainAnswersForTheDevice) {
    DeviceBench bench(8, 4);
    IDirect3DSwapChain9* swapChain = nullptr;
    ASSERT_EQ(bench->GetSwapChain(0, &swapChain), S_OK);
    D3DPRESENT_PARAMETERS parameters{};
    EXPECT_EQ(swapChain->GetPresentParameters(&parameters), S_OK);
    EXPECT_EQ(parameters.BackBufferWidth, 8u);
    EXPECT_EQ(parameters.hDeviceWindow, bench.parameters.hDeviceWindow);

    // Both ways must lead to the same object, and each call adds a reference, so it is released
    // twice.
    IDirect3DSurface9* ours = nullptr;
    IDirect3DSurface9* theirs = nullptr;
    EXPECT_EQ(swapChain->GetBackBuffer(0, D3DBACKBUFFER_TYPE_MONO, &ours), S_OK);
    EXPECT_EQ(bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &theirs), S_OK);
    EXPECT_EQ(ours, theirs);
    for (IUnknown* object : std::initializer_list<IUnknown*>{ours, theirs, swapChain})
        object->Release();
}

// OpenGL ES neither counts pixels nor has fences.
TEST(DeviceChildrenPictures, QueriesWithoutOpenGLsHelpAreRefused) {
    DeviceBench bench(8, 4);
    IDirect3DQuery9* query = nullptr;
    for (const D3DQUERYTYPE type : {D3DQUERYTYPE_OCCLUSION, D3DQUERYTYPE_EVENT}) {
        EXPECT_EQ(bench->CreateQuery(type, &query), D3DERR_INVALIDCALL);
        EXPECT_EQ(query, nullptr);
    }
    ASSERT_EQ(bench->CreateQuery(D3DQUERYTYPE_TIMESTAMP, &query), S_OK);
    // The timestamp query can be created but has no data to give, and it refuses to be issued.
    EXPECT_EQ(query->GetDataSize(), 0u);
    EXPECT_EQ(query->Issue(D3DISSUE_END), D3DERR_INVALIDCALL);
    query->Release();
}

// What the device made for itself doesn't keep it alive, but callers may still hold it.
TEST(DeviceChildrenPictures, WhatOutlivesTheDeviceRefuses) {
    IDirect3DSurface9* backBuffer = nullptr;
    IDirect3DSurface9* depth = nullptr;
    IDirect3DSwapChain9* swapChain = nullptr;
    {
        // Leaving this block destroys the bench while three children are still held, which shows
        // that none of them holds the device.
        DeviceBench bench(8, 4);
        EXPECT_EQ(bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &backBuffer), S_OK);
        EXPECT_EQ(bench->GetDepthStencilSurface(&depth), S_OK);
        EXPECT_EQ(bench->GetSwapChain(0, &swapChain), S_OK);
    }
    D3DLOCKED_RECT locked;
    EXPECT_EQ(backBuffer->LockRect(&locked, nullptr, 0), D3DERR_NOTAVAILABLE);
    D3DPRESENT_PARAMETERS parameters;
    EXPECT_EQ(swapChain->GetPresentParameters(&parameters), D3DERR_INVALIDCALL);
    IDirect3DDevice9* device = nullptr;
    EXPECT_EQ(depth->GetDevice(&device), D3DERR_INVALIDCALL);
    for (IUnknown* object : std::initializer_list<IUnknown*>{backBuffer, depth, swapChain})
        EXPECT_EQ(object->Release(), 0u);
}
