#pragma once

// Lip-sync data: for each frame of a voiced line its three strongest mouth shapes (visemes) and some further
// values, read from the text or the binary form.

#include <cstdint>
#include <vector>

class CLipParser {
public:
    static constexpr int VisemeCount = 15;
    static constexpr int BytesPerFrame = 9; // three pairs of viseme code and weight, then three mouth values
    static constexpr int ExtraValuesPerFrame = 7;

    // Both return 1, or 0 for data that ends too early; what was read before then stands.
    int LoadRawLipFile(const char* text, const char* end);
    int LoadBinaryLipFile(const char* data, const char* end);

    // The indices of the three largest of 15 weights. Of equal ones the lower index comes first.
    static void GetTopWeights(const float* weights, unsigned char* top);

    int64_t GetFrameCount() const { return int64_t(m_nLastFrame) - m_nFirstFrame; }

    float m_fDuration = 0; // milliseconds
    int32_t m_nHeaderValue = 0;
    int32_t m_nFirstFrame = 0;
    int32_t m_nLastFrame = 0; // the first frame that isn't there
    std::vector<uint8_t> m_aFrameBytes;
    std::vector<float> m_aExtraValues;

private:
    bool AddFrame(const char* line);
};
