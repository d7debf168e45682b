/*
 * Starts the engine and checks that each vertex program it registered was created, naming those
 * that weren't.
 */
#include "engine/shading/VertexPrograms.h"
#include "engine/backend/D3DRender.h"
#include "tests/engine/support/EngineBench.h"

#include <gtest/gtest.h>

TEST(VertexPrograms, AllExist) {
    EngineBench bench;
    for (const auto& program : D3DRender::cm_VertexProgramManager.GetPrograms())
        EXPECT_TRUE(program->IsCreated()) << program->GetName();
}
