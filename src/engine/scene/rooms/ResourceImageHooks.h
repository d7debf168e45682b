#pragma once

// How rooms reach the resource manager's resource images. CZyphraInterface installs the real functions;
// until then there are no images.

inline int INT_NOP_CHAR(const char*) {
    return 0;
}
inline int INT_NOP_CHAR_INT(const char*, int) {
    return 0;
}
inline const char* RIM_DIRECTORY_DEFAULT() {
    return "HD0:\\Data\\";
}

// What ZypResourceImageFileState answers.
enum RoomImageState : int {
    RoomImage_NotAdded = 0,
    RoomImage_Reading = 1,
    RoomImage_Read = 2,
    RoomImage_Loaded = 3,
};

inline const char* (*ZypGetRIMDirectory)() = RIM_DIRECTORY_DEFAULT;
inline int (*ZypAddResourceImageFile)(const char* name, int background) = INT_NOP_CHAR_INT;
inline int (*ZypRemoveResourceImageFile)(const char* name) = INT_NOP_CHAR;
inline int (*ZypResourceImageFileState)(const char* name) = INT_NOP_CHAR;
inline int (*ZypResourceImageFileExists)(const char* name) = INT_NOP_CHAR;
inline int (*ZypGetResourceImageFileSize)(const char* name) = INT_NOP_CHAR;
