#pragma once

// A running conversation: it walks a ConversationTree, lets the speakers say their lines, and offers the
// player the replies. The AI aspect of its owner starts it, and the AI master updates it once a
// frame.
//
// With the player as the partner it is a cut-scene, shown on the two conversation panels. Between others it
// is overheard: its lines are floating speech, and the first reply that is open is taken.
//
// Any of its scripts may end it, or delete a speaker. It stays in memory until the next frame all the same.

#include "game/conversation/ConversationTree.h"
#include "game/world/CObjectId.h"

class CConversation {
public:
    // Heights of the black bands, in GUI units.
    static constexpr int ConversationBandHeight = 100;
    static constexpr int CutsceneBandHeight = 81;

    // --- For cut-scenes, which use the two panels as their bands.

    // A height of 0 takes the panels away.
    static void SetBandHeight(int height);
    // From now on the reply panel has the player's input.
    static void ShowPanels();
    // Hides the minimap and the player's bars, or shows them again.
    static void ModifyNonConversationGUIs(bool show);

    CConversation(const CResRef& name, std::unique_ptr<ConversationTree> tree, CObjectId owner,
                  CObjectId partner, bool bands);

    // False when none of the starts is open. It has ended then, without any of its closing scripts.
    bool Start();
    // Says the first one-liner that is open as floating speech, and ends.
    void SayOneLiner(bool show);
    void Update();
    // Runs the script for a conversation that is broken off.
    void Abort();

    // --- For the reply panel.
    void SkipLine();
    // Counts the replies that are offered.
    void ChooseReply(int choice);

    // Clears that object's actions and draws it into the conversation.
    void SetOwnerForCamera(CObjectId object);
    CObjectId GetOwnerForCamera() const { return m_oidCameraOwner; }
    const CResRef& GetResRef() const { return m_rName; }
    // Null before the first line.
    const ConversationEntry* GetCurrentEntry() const;
    bool IsSayingLine() const { return m_state == State::Line; }
    bool IsOfferingReplies() const { return m_state == State::Replies; }
    bool HasEnded() const { return m_state == State::Ended; }
    bool IsWaitingForVoiceOver() const;

    CObjectId m_oidSpeaker;
    CObjectId m_oidListener;
    bool m_bAutoFace = true;       // Speaker and listener turn to each other.
    int32_t m_nDesignerNumber = 0; // of the link whose script is running

private:
    enum class State { Starting, Line, Replies, Ended };

    bool IsHeld() const;
    bool MayBeBlow() const;
    bool AreSpeakersPresent() const;
    // Those who speak or listen besides the owner and the partner.
    int CountGuests() const;
    void Join(CObjectId participant);

    int RunLinkScript(const CResRef& script, const ConversationLink& link);
    bool IsOpen(const ConversationLink& link);
    const ConversationLink* FindStart(bool oneLiner);
    void TakeEntry(const ConversationLink& link);
    void SetEntry(int index);
    void FrameSpeakers(const ConversationEntry& entry) const;
    void Perform(const ConversationEntry& entry) const;
    void Say(const ConversationEntry& entry);
    void OfferReplies();
    void TakeReply(const ConversationLink& link);
    void End(const CResRef& script);
    void Release(CObjectId participant) const;

    CResRef m_rName;
    std::unique_ptr<ConversationTree> m_pTree;
    CObjectId m_oidOwner;
    CObjectId m_oidPartner;
    CObjectId m_oidCameraOwner;
    bool m_bBands;
    bool m_bWithPlayer = false; // It has started a cut-scene.
    State m_state = State::Starting;
    int m_nCurrentEntry = ConversationEntry::None;
    float m_fLineSecondsLeft = 0;
    int m_nSilentSteps = 0; // since the last line that had words
    bool m_bInterruptsFight = false;
    uint32_t m_nLineBeganAt = 0; // in WorldMilliseconds
    std::vector<const ConversationLink*> m_offeredReplies;
    std::vector<CObjectId> m_participants;
    int m_nGuests = 0; // as the line began
};
