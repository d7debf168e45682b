#pragma once

// The picture of a movie on the screen: its planes as textures, their colours, and its place.
//
// Lives for one playback and changes OpenGL's state freely.

#include "platform/movies/MovieDecoder.h"
#include "platform/opengl/OpenGLTypes.h"

#include <vector>

namespace PLX {

// The scale and offset that take a quad from (0, 0) to (1, 1), with y downwards, to its place on a screen
// from -1 to 1, with y upwards. The flags are PLX_MovieFlags.
struct MoviePlace {
    float scaleX;
    float scaleY;
    float moveX;
    float moveY;
};
MoviePlace PlaceMovie(int flags, int screenWidth, int screenHeight, int movieWidth, int movieHeight);

class MoviePicture {
public:
    MoviePicture(const MovieDecoder& movie, int flags);
    ~MoviePicture();
    MoviePicture(const MoviePicture&) = delete;
    MoviePicture& operator=(const MoviePicture&) = delete;

    // Uploads the decoder's current picture.
    void Update();
    // Fills the whole window with it, the bars beside it black.
    void Draw();

private:
    void BuildProgram();
    void BuildQuad();
    void MakeTexture(MovieDecoder::Plane plane);
    bool HasAlpha() const { return m_movie.GetSize(MovieDecoder::Alpha).width > 0; }

    const MovieDecoder& m_movie;
    const int m_flags;
    GLuint m_program = 0;
    GLint m_place = -1;
    GLuint m_vertexArray = 0;
    GLuint m_buffer = 0;
    GLuint m_textures[MovieDecoder::PlaneCount] = {};
    std::vector<uint8_t> m_packed;
};

} // namespace PLX
