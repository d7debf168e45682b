/*
 * Fills a creature's template from the fields of its resource as it is constructed.
 */
#include "game/creatures/CResCreature.h"

CResCreature::CResCreature(const CResRef& name)
    : ObjectTemplate(ObjectType::Creature, name) {
    SavedFields fields = Fields();
    // The member is also passed as the default, so a field that is absent keeps the initial value
    // from the header.
    const auto read = [&](GffLabel label, auto& member) { fields.Read(label, member, member); };
    read("Gender", m_nGender);
    read("Appearance", m_nAppearance);
    read("HeadType", m_nHeadType);
    read("HealthBase", m_nHealthBase);
    read("ChiBase", m_nChiBase);
    read("FocusBase", m_nFocusBase);
    read("DrunkBase", m_nDrunkBase);
    read("SoundSet", m_sSoundSet);
    read("ExperienceValue", m_nExperienceValue);
    read("Rank", m_nRank);
    read("AutoBalance", m_nAutoBalance);

    int found = 0;
    m_vDecalTint = fields.File()->ReadFieldVector(fields.Struct(), "DecalTint", found, m_vDecalTint);
}
