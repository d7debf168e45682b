#pragma once

// A row in a list of saved games.

#include "gui/controls/CGuiButton.h"

class CGuiListBox;

class CGuiFilenameButton : public CGuiButton {
public:
    // Looks like the prototype, and shows the folder's name.
    CGuiFilenameButton(const CGuiButton& prototype, const CExoString& folder);

    // Null when the list has no selection.
    static CGuiFilenameButton* SelectedIn(const CGuiListBox& list);

    CExoString m_sFileName; // empty in the row that stands for a new save
};
