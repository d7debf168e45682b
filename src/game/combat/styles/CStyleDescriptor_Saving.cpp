// A style descriptor's fields in a save.

#include "game/combat/styles/CStyleDescriptor.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

constexpr uint32_t ResistStructId = 0;

// Visits the fields that are left out while they have their usual values.
void ForEachField(auto& style, auto visit) {
    // Save and Load both walk this list, so a field's label and usual value are the same in both
    // directions. The usual value isn't always the member's initial one: NameRef starts at -1 in a
    // new descriptor but has 0 here, so -1 gets written and a missing field reads as 0. Changing a
    // usual value changes what existing saves mean where they left the field out.
    visit("StyleSchool", style.m_nStyleSchool, 0);
    visit("StyleLevel", style.m_nStyleLevel, 1);
    visit("StyleAdvanceInfo", style.m_nStyleAdvanceInfo, 0);
    visit("StyleLevelInfo", style.m_nStyleLevelInfo, 0);
    visit("StyleHealthMod", style.m_fStyleHealthMod, 1);
    visit("StyleChiMod", style.m_fStyleChiMod, 1);
    visit("StyleFocusMod", style.m_fStyleFocusMod, 1);
    visit("StyleDrunkMod", style.m_fStyleDrunkMod, 1);
    visit("StyleHealthOpp", style.m_fStyleHealthOpp, 1);
    visit("StyleChiOpp", style.m_fStyleChiOpp, 1);
    visit("StyleFocusOpp", style.m_fStyleFocusOpp, 1);
    visit("StyleDrunkOpp", style.m_fStyleDrunkOpp, 1);
    visit("StyleEffectOpp", style.m_fStyleEffectOpp, 1);
    visit("StyleHealthBlk", style.m_fStyleHealthBlk, 1);
    visit("StyleChiBlk", style.m_fStyleChiBlk, 1);
    visit("StyleFocusBlk", style.m_fStyleFocusBlk, 1);
    visit("StyleDrunkBlk", style.m_fStyleDrunkBlk, 1);
    visit("StyleEffectBlk", style.m_fStyleEffectBlk, 1);
    visit("VisualEffect", style.m_nVisualEffect, -1);
    visit("VisualEffectNode", style.m_sVisualEffectNode, "Root");
    visit("ImpactEffect", style.m_nImpactEffect, -1);
    visit("SpeedMult", style.m_fSpeedMult, 1);
    visit("HealSpeed", style.m_fHealSpeed, 1);
    visit("ChiHealCost", style.m_fChiHealCost, 1);
    visit("TimeSpentInStyle", style.m_fTimeSpentInStyle, 0);
    visit("ChiChMult", style.m_fChiChMult, 1);
    visit("NameRef", style.m_nNameRef, 0);
    visit("DescRef", style.m_nDescRef, 0);
    visit("IconRef", style.m_sIconRef, "");
    visit("Duration", style.m_nDuration, 0);
    visit("WeaponCount", style.m_nWeaponCount, 0);
    visit("WeaponRef", style.m_sWeaponRef, "");
    visit("SecWeaponCount", style.m_nSecWeaponCount, 0);
    visit("SecWeaponRef", style.m_sSecWeaponRef, "");
}

} // namespace

int CStyleDescriptorSimple::Save(CResGFF* file, CResStruct* fields) const {
    SavedFields saved(file, fields);
    // Stored unsigned so that the bit of a removed style survives: style 5 marked as removed is
    // written as 0x80000005, and Load casts it back to the same negative number.
    saved.Write("StyleId", static_cast<uint32_t>(m_nStyleId));
    ForEachField(*this,
                 [&](GffLabel label, const auto& value, auto usual) { saved.Write(label, value, usual); });
    saved.Write("FillByChoices", static_cast<uint8_t>(m_nFillByChoices));
    // The first write that fails ends the chain and makes the result 0. FirstLoad is written as 0
    // so that loading this save keeps its own values and doesn't take those of the style group
    // again.
    return file->WriteFieldFLOAT(fields, m_fDurationMult, "DurationMult") &&
           file->WriteFieldFLOAT(fields, m_fRangeMult, "RangeMult") &&
           file->WriteFieldFLOAT(fields, m_fAOEMult, "AOEMult") &&
           file->WriteFieldINT(fields, 0, "FirstLoad");
}

int CStyleDescriptorSimple::Load(CResGFF* file, CResStruct* fields) {
    const SavedFields saved(file, fields);
    m_nStyleId = static_cast<int32_t>(saved.Value<uint32_t>("StyleId"));
    ForEachField(*this, [&](GffLabel label, auto& value, auto usual) { saved.Read(label, value, usual); });
    // A stored level of 0 becomes 1, the lowest level a style can have.
    m_nStyleLevel = std::max<uint8_t>(m_nStyleLevel, 1);
    // These three pass the member's present value as the fallback, unlike the fields above, which
    // have fixed usual values.
    m_fDurationMult = saved.Value("DurationMult", m_fDurationMult);
    m_fRangeMult = saved.Value("RangeMult", m_fRangeMult);
    m_fAOEMult = saved.Value("AOEMult", m_fAOEMult);
    // Data without this field counts as a first load.
    saved.Read("FirstLoad", m_bFirstLoad, true);

    // Templates may hold these two as integers.
    const auto isInteger = [&](GffLabel label) { return file->GetFieldType(fields, label) == GffType::Int; };
    if (isInteger("HealSpeed"))
        m_fHealSpeed = static_cast<float>(saved.Value<int32_t>("HealSpeed"));
    // Comes after the integer case so that it covers both forms: an integer 0 is raised to 1 as
    // well.
    m_fHealSpeed = std::max(m_fHealSpeed, 1.0f);
    // Save writes a single byte, so the field's type decides how wide the read is.
    m_nFillByChoices = isInteger("FillByChoices") ? saved.Value<int32_t>("FillByChoices")
                                                  : saved.Value<uint8_t>("FillByChoices");
    return 1;
}

int CStyleDescriptor::Save(CResGFF* file, CResStruct* fields) const {
    const int saved = CStyleDescriptorSimple::Save(file, fields);
    // Advances once for each element that is added, so the list's order is kept in the save.
    auto resistance = m_lResistances.begin();
    for (SavedFields& element :
         SavedFields(file, fields).AddList("ResistList", m_lResistances.size(), ResistStructId)) {
        // Both are written also when they are 0, since an element that lacks one doesn't count.
        file->WriteFieldINT(element.Struct(), resistance->m_nStyle, "ResistStyle");
        file->WriteFieldFLOAT(element.Struct(), resistance->m_fAmount, "ResistAmount");
        ++resistance;
    }
    return saved;
}

int CStyleDescriptor::Load(CResGFF* file, CResStruct* fields) {
    CStyleDescriptorSimple::Load(file, fields);
    // The flag was read just above, so this can't move before the base class's Load. The group's
    // values replace what was read for the heal speed, names, icon, duration and weapons; the
    // level, the options bought and the other factors stay as the file has them.
    if (m_bFirstLoad) {
        TakeGroupValues();
        TakeGroupSecondaryWeapons();
    }
    // Runs after the group's values are taken, since it notes the weapon names and counts as they
    // finally stand. The models themselves wait for a call of LoadWeapon.
    LoadWeaponDefinition();

    // Elements of the same kind aren't merged: both are kept, and lookups use the first.
    for (SavedFields& element : SavedFields(file, fields).GetList("ResistList")) {
        int hasKind = 0, hasAmount = 0;
        const int32_t kind = file->ReadFieldINT(element.Struct(), "ResistStyle", hasKind, 0);
        const float amount = file->ReadFieldFLOAT(element.Struct(), "ResistAmount", hasAmount, 0);
        if (hasKind && hasAmount)
            m_lResistances.push_back({kind, amount});
    }
    CResList list;
    // Asked only for the result. By now the other fields have been taken, so a 0 doesn't mean that
    // the descriptor is unchanged.
    return file->GetList(&list, fields, "ResistList");
}
