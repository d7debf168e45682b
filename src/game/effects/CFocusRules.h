#pragma once

// What a creature gains as its store of focus grows. Each row of the table "focusrules" has a "Threshold",
// and an "Effect" with its "Value" and "Amount".

class CCreature;

class CFocusRules {
public:
    // Applies the rows whose thresholds lie above the old maximum and no higher than the new one.
    static void ApplyEffects(CCreature* creature, int oldValue, int newValue);
};
