#pragma once

// A row in a list of saved games.

#include "gui/controls/CGuiButton.h"

class CGuiListBox;

// What the player reads: the folder's name, which for some saves gets the place and the time behind it, or
// "Finished night - Corin" for the master save "Msav 3 Corin".
CExoString CaptionOfSave(const CExoString& folder);

class CGuiFilenameButton : public CGuiButton {
public:
    // Looks like the prototype, and shows the save's caption.
    CGuiFilenameButton(const CGuiButton& prototype, const CExoString& folder);

    // Null when the list has no selection.
    static CGuiFilenameButton* SelectedIn(const CGuiListBox& list);

    CExoString m_sFileName; // empty in the row that stands for a new save
};
