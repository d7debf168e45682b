/*
 * Turns two macros from the build into folders, creating the pictures' one when asked.
 */
#include "sample/SampleFolders.h"

std::filesystem::path SampleFiles() {
    return SAMPLE_FILES;
}

std::filesystem::path PicturesFolder() {
    std::filesystem::create_directories(PICTURES);
    return PICTURES;
}
