/*
 * Compresses a picture to a JPEG file in memory with libjpeg. EncodeJPEG owns the Compressor and
 * cleans up; Compress does the work and may be left at any library call through GiveUp, which
 * jumps back to its setjmp. What has to survive that jump therefore lives in the Compressor.
 */
#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

#include "direct3d/d3dx/ImageFiles.h"

namespace {

constexpr int Quality = 90;

struct Compressor {
    jpeg_compress_struct state;
    jpeg_error_mgr errors;
    std::jmp_buf failed;
    BYTE* file = nullptr;
    unsigned long size = 0;
};

// The library's own handler would end the program.
[[noreturn]] void GiveUp(j_common_ptr state) {
    std::longjmp(static_cast<Compressor*>(state->client_data)->failed, 1);
}

// Nothing here may need a destructor, because errors leave through longjmp.
bool Compress(Compressor& compressor, const FilePicture& picture) {
    jpeg_compress_struct& state = compressor.state;
    state.err = jpeg_std_error(&compressor.errors);
    state.client_data = &compressor;
    compressor.errors.error_exit = GiveUp;
    // Has to come before the first library call that can fail. It gives 0 at first and 1 when
    // GiveUp jumps here.
    if (setjmp(compressor.failed))
        return false;

    jpeg_create_compress(&state);
    // Given a null buffer, the library allocates one with malloc, so it is released with free.
    jpeg_mem_dest(&state, &compressor.file, &compressor.size);
    state.image_width = picture.width;
    state.image_height = picture.height;
    state.input_components = static_cast<int>(picture.bytesPerPixel);
    state.in_color_space = picture.bytesPerPixel == 4 ? JCS_EXT_BGRX : JCS_EXT_BGR;
    // Needs the colour space set above, and overwrites quality and sampling, so those come after
    // it.
    jpeg_set_defaults(&state);
    jpeg_set_quality(&state, Quality, TRUE);
    // Chroma isn't subsampled, or small letters would blur.
    state.comp_info[0].h_samp_factor = 1;
    state.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&state, TRUE);
    // The library advances next_scanline with each row it takes.
    while (state.next_scanline < state.image_height) {
        const size_t start = size_t{state.next_scanline} * picture.width * picture.bytesPerPixel;
        auto* row = const_cast<JSAMPROW>(picture.pixels.data() + start);
        jpeg_write_scanlines(&state, &row, 1);
    }
    jpeg_finish_compress(&state);
    return true;
}

} // namespace

std::vector<BYTE> EncodeJPEG(const FilePicture& picture) {
    Compressor compressor{};
    std::vector<BYTE> file;
    if (Compress(compressor, picture))
        file.assign(compressor.file, compressor.file + compressor.size);
    // Needed after a failure too, as the library's working memory is still held then.
    jpeg_destroy_compress(&compressor.state);
    std::free(compressor.file);
    return file;
}
