#pragma once

#include "direct3d/resources/DeviceDependent.h"

// Counts drawn pixels, or tells when the drawing so far is done, where OpenGL can.
class IDirect3DQuery9_Mac final : public DeviceChild<IDirect3DQuery9, IID_IDirect3DQuery9> {
public:
    using DeviceChild::DeviceChild;
    ~IDirect3DQuery9_Mac() override;

    HRESULT PLXCreate(D3DQUERYTYPE type);

    D3DQUERYTYPE GetType() override { return m_type; }
    DWORD GetDataSize() override;
    HRESULT Issue(DWORD flags) override;
    HRESULT GetData(void* data, DWORD size, DWORD flags) override;

private:
    enum class State { Idle, Begun, Ended };

    GLuint m_name = 0;
    D3DQUERYTYPE m_type = D3DQUERYTYPE_OCCLUSION;
    State m_state = State::Idle;
};
