/*
 * Brings the program of a shader pair up to date with the device's constant registers. Each
 * uniform asks its registers for changes since the pair's uploadTime, and SendChanges passes the
 * range found to the OpenGL call for that kind of register. Afterwards the pair's time moves on
 * and the special uniforms are set.
 */
#include "direct3d/device/Device.h"
#include "direct3d/programs/Linking.h"
#include "platform/opengl/OpenGLES.h"

// Uploads the changed registers as one range, including unchanged ones between them.
static void SendChanges(const ConstantUniform& uniform, const auto& registers, uint64_t time, auto send) {
    // A uniform with 4 locations from register 10 covers 10 up to, but not including, 14. If 11
    // and 13 changed, the range is 11 to 14: three registers, sent from locations[1] on.
    const UINT first = uniform.firstRegister;
    const auto changed =
        registers.FindChanges({first, first + static_cast<UINT>(uniform.locations.size())}, time);
    if (changed.first < changed.last)
        send(uniform.locations[changed.first - first], changed.last - changed.first,
             registers[changed.first]);
}

void PLXDynamicSetUniforms(IDirect3DDevice_Mac& device, ShaderPair& pair) {
    for (const ConstantUniform& uniform : pair.constants) {
        const ShaderConstants& constants =
            uniform.pixelShader ? device.m_pixelConstants : device.m_vertexConstants;
        switch (uniform.kind) {
        case D3DXRS_FLOAT4:
            SendChanges(uniform, constants.floats, pair.uploadTime,
                        [](GLint location, GLsizei count, const D3D_SHADER_VECTOR& value) {
                            // The reference is to the first of count registers, which OpenGL reads
                            // one after another from this address.
                            glUniform4fv(location, count, &value.x);
                        });
            break;
        case D3DXRS_INT4:
            SendChanges(uniform, constants.integers, pair.uploadTime,
                        [](GLint location, GLsizei count, const D3D_SHADER_VECTOR_INT& value) {
                            glUniform4iv(location, count, &value.x);
                        });
            break;
        default:
            SendChanges(uniform, constants.booleans, pair.uploadTime,
                        [](GLint location, GLsizei count, const BOOL& value) {
                            glUniform1iv(location, count, &value);
                        });
        }
    }
    // Only after the loop, which compares with the old time. At a counter of 7 the pair keeps 7
    // and the counter becomes 8, so changes stamped from now on count as later.
    pair.uploadTime = device.m_constantTime++;
    device.PLXSetSpecialUniforms(pair.specialUniforms);
}
