#pragma once

// The entry of a name. The first page takes what is typed on a keyboard; the second has a grid of keys for
// those who have none. The manager keeps the first page as m_pKeyboard, and both delete themselves.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

class CManagerVorlings;

// What the two pages share: the text, and the ways to edit it and to end.
class TextEntryPage : public CGuiPanel {
public:
    static constexpr int TextLimit = 20; // bytes of UTF-8; the last character may reach beyond it

    // It is skipped when its object is gone.
    struct Callback {
        SafePointer<CGuiObject> target;
        void (CGuiObject::*function)(const CExoString&) = nullptr;

        void operator()(const CExoString& text) const;
    };
    template <class Owner>
    using CallbackOf = void (Owner::*)(const CExoString&);

    template <class Owner>
    void AddEventDONE(Owner* target, CallbackOf<Owner> function) {
        m_done = {target, static_cast<CallbackOf<CGuiObject>>(function)};
    }
    template <class Owner>
    void AddEventCANCEL(Owner* target, CallbackOf<Owner> function) {
        m_cancel = {target, static_cast<CallbackOf<CGuiObject>>(function)};
    }

    // The text to which Default goes back, and the one shown.
    void SetOriginalText(const CExoString& text);
    void SetDefaultText(const CExoString& text);
    void AddCharacter(const char* utf8);
    // Adds those of the characters that the font has, and that don't begin a token of the game's texts.
    void AddTypedText(const char* utf8);
    void OnBackSpace(CGuiControl* control, long value);
    // After typing, Enter takes the text, whichever button was pressed before.
    void FocusDone() { SetActiveControl(&m_ButtonDone, Silently); }

protected:
    explicit TextEntryPage(CManagerVorlings* manager);

    // Binds the title, the text, and the buttons that both pages have.
    void InitSharedControls();
    // The help bar shows the text while the button has the focus.
    void InitButton(CGuiButton& button, const CExoString& tag, GuiHandler handler, const CExoString& help);
    void OnExitKeyboard(CGuiControl* control, long value);
    virtual void OnClear(CGuiControl* control, long value);

    CGuiLabel m_TitleLabel;
    CGuiLabel m_LabelText;
    CGuiButton m_ButtonDone;
    CGuiButton m_ButtonDefault;
    CGuiButton m_bClear;
    CExoString m_sText;
    CExoString m_sOriginalText;
    Callback m_done;
    Callback m_cancel;

private:
    void OnDoneButton(CGuiControl* control, long value);
    void OnDefault(CGuiControl* control, long value);
    void OnCancelAccept(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnExit(CGuiControl* control, long value);

    std::vector<CExoString> m_helpTexts; // a button's user data is its index here
};

class CGuiKeyBoard : public TextEntryPage {
public:
    CGuiKeyBoard(CManagerVorlings* manager, uint32_t titleStrRef);

    CExoString GetRandomName() const;
    // The other page hands its text back.
    void OnSymbolsDone(const CExoString& text);

    bool m_bFemale = false;

private:
    void OnRandom(CGuiControl* control, long value);
    void OnClear(CGuiControl* control, long value) override;
    void OnTextClicked(CGuiControl* control, long value);
    void OnSymbols(CGuiControl* control, long value);

    CGuiButton m_ButtonRandom;
    CGuiButton m_ButtonSymbols;
    CGuiButton m_ButtonBack;
};

class CGuiKeyBoardSymbols : public TextEntryPage {
public:
    static constexpr Panel Type = Panel::KeyboardSymbols;

    explicit CGuiKeyBoardSymbols(CManagerVorlings* manager);

    // Goes on with the entry of the first page. Only a finished text is handed on.
    void TakeOver(const CExoString& original, const CExoString& text, Callback done);
    void OnSpaceBar(CGuiControl* control, long value);

private:
    void AddKeys();
    void SetSymbolLabels();
    void SetMoveTo();
    void OnSymbolButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    CGuiLabel m_LabelLegend;
    CGuiButton m_LabelAlpha; // the pattern of the keys
    std::deque<CGuiButton> m_SymbolButtons;
    CGuiButton m_SpaceButton;
    CGuiButton m_ButtonCancel;
    CGuiButton m_ButtonAlpha;
    CGuiButton m_ButtonBackspace;
};
