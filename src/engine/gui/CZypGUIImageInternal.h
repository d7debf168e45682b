#pragma once

// The image behind CZypGUIImage. It holds one reference on its texture, through its material.

#include "engine/backend/RenderVertices.h"
#include "engine/gui/CZypGUIImage.h"
#include "engine/materials/Material.h"

#include <optional>

struct IDirect3DTexture9;

class CZypGUIImageInternal : public CZypGUIImage {
public:
    ~CZypGUIImageInternal() override;

    void SetTexture(const char* name) override;
    int GetImageHeight() override;
    int GetImageWidth() override;
    int GetNumX() override;
    int GetNumY() override;
    int GetImageTID() override { return m_tid; }
    void Draw(float alpha) override;
    void Draw(const ZypGUIDrawData& data) override;
    CBaseMaterial* GetMaterial() override { return &m_material; }

    virtual void DrawUnbuffered(const ZypGUIDrawData& data);
    virtual void DrawBuffered(const ZypGUIDrawData& data);

protected:
    // One of the two pictures is null.
    void DrawAtOnce(const ZypGUIDrawData& data, CBaseMaterial* material, IDirect3DTexture9* deviceTexture);

private:
    static constexpr int32_t Unknown = -1;

    // In fractions of the current viewport, from its top left corner.
    struct Area {
        float x, y, width, height;
    };

    // Which vertices show the picture's top left, bottom left, bottom right and top right corner. The
    // vertices themselves stand in that order.
    using CornerOrder = std::array<int, 4>;

    struct Quads {
        std::array<RenderVertexVT, 8> vertices;
        int count;
    };

    // Nothing in a viewport without pixels.
    static std::optional<Area> AreaOf(const ZypGUIDrawData& data);
    // Pushes the world matrix, which the caller pops.
    static CornerOrder SetupDrawingTransforms(const Area& area, const ZypGUIDrawData& data);
    Quads SetupDrawingVertices(const CornerOrder& order, const Area& area, const ZypGUIDrawData& data);

    // False for an image without a texture.
    bool BuildTexture();
    int Ask(int32_t& known, int (CZypTexture::*question)() const);
    void JoinBatch(bool colored, float alpha, int floats);
    void LetGoOfTexture();

    CBaseMaterial m_material;
    int32_t m_width = Unknown;
    int32_t m_height = Unknown;
    int32_t m_numX = Unknown;
    int32_t m_numY = Unknown;
    int32_t m_tid = Unknown;
};
