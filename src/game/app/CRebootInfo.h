#pragma once

// A request to throw the running game away and build another state: the menu, a new game, a saved one.
//
// Whoever wants that fills in a request and hands it to the application, which owns it from then on and
// carries it out between two frames. Each kind that needs more than the common values has a class of its own.

#include "core/base/CExoString.h"

#include <array>

enum class RebootKind : int32_t {
    FrontEnd = 1,
    Menu = 2,
    NewGame = 3,
    LoadGame = 4,
    MiniGame = 5,
    Quit = 7,
};

// What a flight leaves for the script that resumes the story.
struct MiniGameResult {
    int32_t m_nScore = -1; // -1: there is no result
    int32_t m_nDeaths = 0;
    int32_t m_nEnemyKills = 0;
    int32_t m_nFriendlyKills = 0;
    CExoString m_sResumeScript;
};

class CRebootInfo {
public:
    static constexpr int32_t None = -1;

    // For the front end, the menu and the end of the program.
    explicit CRebootInfo(RebootKind kind)
        : m_eKind(kind) {}
    virtual ~CRebootInfo() = default;

    const RebootKind m_eKind;

    // The loading screen goes on showing what it showed when the request was made.
    int32_t m_nScreenIndex = None;
    int32_t m_nHintStrRef = None;
    int32_t m_nMovieIndex = None;

    uint32_t m_nMessageStrRef = 0; // shown in a box over the menu, unless it is 0
    int32_t m_nControllerPort = 0;
    int32_t m_nDemonstration = 0;
    bool m_bReturnToMiniGameMenu = false;
    MiniGameResult m_miniGameResult;
};

class CRebootInfoNewGame : public CRebootInfo {
public:
    CRebootInfoNewGame()
        : CRebootInfo(RebootKind::NewGame) {}

    // Another place to start than that of the shipped save, unless the area is empty.
    CExoString m_sArea;
    CExoString m_sWaypoint;

    // The id in the table of players. With None the hero is that of the shipped save, whatever the rest says.
    int32_t m_nAppearance = None;
    CExoString m_sPlayerName;
    uint8_t m_nGender = 0;
    int32_t m_nBody = 0;
    int32_t m_nMind = 0;
    int32_t m_nSpirit = 0;
    int32_t m_nHealth = 0;
    int32_t m_nFocus = 0;
    int32_t m_nChi = 0;
    int32_t m_nFirstStyle = None;
    int32_t m_nSecondStyle = None;
};

class CRebootInfoLoadGame : public CRebootInfo {
public:
    // A '\' at the end of the name is dropped.
    explicit CRebootInfoLoadGame(const CExoString& saveName)
        : CRebootInfo(RebootKind::LoadGame)
        , m_sSaveName(saveName.Right(1) == "\\" ? saveName.Left(saveName.GetLength() - 1) : saveName) {}

    CExoString m_sSaveName;
    // Takes only the hero from the save, and begins a new campaign.
    bool m_bMasterSave = false;
};

class CRebootInfoMiniGame : public CRebootInfo {
public:
    CRebootInfoMiniGame()
        : CRebootInfo(RebootKind::MiniGame) {}

    // Either a level, or a group of which one level is drawn.
    int32_t m_nGroup = None;
    int32_t m_nLevel = None;
    bool m_bHighScore = false;
    bool m_bTwoPlayers = false;
    bool m_bFromMenu = false;
    int32_t m_nSecondControllerPort = None;
    std::array<int32_t, 3> m_aSpecialWeapons = {None, None, None};
};
