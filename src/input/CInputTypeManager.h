#pragma once

// The stack of input types. Whoever wants the input, such as a menu or a cut-scene, holds an entry for as
// long. The application gives the input to the newest entry, and to the game itself while there is none.

#include <optional>

enum eInputType {
    INPUT_GUI = 0,
    INPUT_PLACEABLE = 4,
    INPUT_NONE = 6, // nobody gets the input, and the player stands still
};

class CInputTypeManager {
public:
    explicit CInputTypeManager(eInputType type);
    // Removes its own entry, wherever that stands.
    ~CInputTypeManager();
    CInputTypeManager(const CInputTypeManager&) = delete;
    CInputTypeManager& operator=(const CInputTypeManager&) = delete;

    static std::optional<eInputType> GetNewest();

private:
    eInputType m_type;
};
