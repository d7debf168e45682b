/*
 * Prints colours and reads the framebuffer back, turned over so that its top row comes first.
 */
#include "pictures/Picture.h"

#include <algorithm>
#include <ostream>

#include "platform/opengl/OpenGLES.h"

std::ostream& operator<<(std::ostream& out, const Color& color) {
    // The unary plus makes an int of each channel; a stream would write a uint8_t as a character.
    return out << '(' << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ')';
}

Picture Mirrored(const Picture& picture) {
    Picture result(picture.width, picture.height);
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(&picture.At(0, y), picture.width, &result.At(0, picture.height - 1 - y));
    return result;
}

Picture ReadPicture(int width, int height) {
    Picture picture(width, height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    return Mirrored(picture);
}
