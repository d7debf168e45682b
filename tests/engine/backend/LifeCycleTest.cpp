#include "engine/support/EngineBench.h"
#include "pictures/PictureBench.h"

TEST(LifeCyclePictures, TheEngineStartsAgainAfterItHasShutDown) {
    for (const int width : {8, 20}) {
        EngineBench bench(width, 4);
        EXPECT_TRUE(SamePicture(Picture(width, 4, {10, 20, 30}), bench.Frame([] {}, {10, 20, 30})));
    }
}
