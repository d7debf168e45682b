#pragma once

// Lessons that the game shows once, at the moment when they help. The campaign keeps how often each was
// shown. Nothing is shown while the option "ShowTutorials" is off.
//
// A lesson is known by its type and an id, which for all but the pictures is the string reference of its
// text.

#include "core/base/CExoString.h"
#include "game/world/CObjectId.h"

#include <map>

class SavedFields;

// Scripts use all the numbers from 1 to 22. A type without a name here is a message box.
enum class eTutorial : uint32_t {
    Message = 1,
    FocusPicture = 3,
    CyclePicture = 4,
    EvadePicture = 5,
    SwitchPicture = 6,
    DemonPicture = 7,
    Screen = 8,  // of a panel that has just opened
    Combat = 13, // of the controls in a fight
    GeneralText = 17,
};

class CTutorial {
public:
    // The type may also be given in the top byte. With a dialogue, its one-liner gives the text, and the
    // voice of the speaker. These do nothing without a campaign.
    static void ShowTutorial(eTutorial type, uint32_t id, const CExoString& dialogue = {},
                             CObjectId speaker = CObjectId::INVALID_OID);
    // Also when it was shown before.
    static void ShowTutorialForce(eTutorial type, uint32_t id);

    void Save(SavedFields top) const;
    void Load(const SavedFields& top);

private:
    static void ShowTutorial_Image(eTutorial type);

    std::map<uint32_t, int32_t> m_shown; // by the type in the top byte and the id below it
};
