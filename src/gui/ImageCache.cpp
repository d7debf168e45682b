/*
 * Hands out pictures by name from one map that owns them, so a returned pointer is good only until
 * ClearCachedGuiImages destroys them all.
 */
#include "gui/ImageCache.h"

#include "engine/gui/CZypGUIImage.h"

#include <map>
#include <memory>
#include <string>

namespace {

auto& Images() {
    static std::map<std::string, std::unique_ptr<CZypGUIImage>> images;
    return images;
}

} // namespace

CZypGUIImage* GetCachedGuiImage(const char* name) {
    std::unique_ptr<CZypGUIImage>& image = Images()[name];
    if (!image)
        image.reset(NewCZypGUIImage(name));
    return image.get();
}

void ClearCachedGuiImages() {
    Images().clear();
}
