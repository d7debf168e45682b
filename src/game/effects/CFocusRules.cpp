/*
 * Makes an effect from each table row whose threshold a creature's growing maximum has just
 * crossed, and applies it to the creature with the creature itself as its creator.
 */
#include "game/effects/CFocusRules.h"

#include "core/formats/C2DA.h"
#include "game/campaign/CCampaign.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"

void CFocusRules::ApplyEffects(CCreature* creature, int oldValue, int newValue) {
    C2DA table("focusrules");
    if (!creature || newValue <= oldValue || !table.Load2DArray())
        return;

    for (int index = 0; index < table.GetNumRows(); ++index) {
        const TableRow rule(&table, index);
        const int threshold = rule.Int("Threshold");
        // The old value is excluded and the new one included: going from 100 to 150 skips a
        // threshold of 100 and takes one of 150. Successive rises thus never grant a row twice.
        if (threshold <= oldValue || threshold > newValue)
            continue;
        if (auto effect = CCampaign::Create2DAEffect(rule.Int("Effect"), rule.Int("Value"))) {
            effect->SetCreator(creature->GetId());
            effect->SetFloat(0, rule.Float("Amount"));
            creature->ApplyEffect(std::move(effect));
        }
    }
}
