#pragma once

// The parts of the campaign that only its own source files see.

#include "engine/objects/CZypObject.h"
#include "game/campaign/CCampaign.h"
#include "input/CInputTypeManager.h"

// What the running cut-scene has taken, and has to give back.
struct CCampaign::Cutscene {
    void ForgetEndedScript();

    float viewAngle = 0;
    std::unique_ptr<CInputTypeManager> input;
    std::vector<CObjectId> disabledTriggers;
    std::optional<uint64_t> soundDeadline; // on the real timer, while the conversation waits for the audio

    std::unique_ptr<CZypObject> cameraModel;
    CExoString cameraModelName;
    std::optional<float>
        cameraHold; // the seconds for which the camera's animation still holds the conversation

    CResRef endedScript;   // what would have skipped the scene that has ended
    float secondsFree = 0; // for which the player has had the hero again
};
