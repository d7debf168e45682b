/*
 * Answers what a creature is, from its template and from the values the creature holds itself.
 * Getters try the creature's own value first where it has one and otherwise read the template
 * through Template and ValueOf. A missing template is reported by an assertion, and the getters
 * then give zero or empty values. Setters of a stat base write to both places.
 */
#include "core/base/CExoDebug.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CResCreature.h"

namespace {

// Zero or empty for a creature without a template.
template <class Value>
Value ValueOf(const CResCreature* source, Value CResCreature::*member) {
    // Takes a pointer to member, so that the test for a missing template stands in one place for
    // fields of every type.
    return source ? source->*member : Value();
}

void Store(CResCreature* target, uint32_t CResCreature::*member, uint32_t value) {
    // Without a template the value lives on in the creature's override alone.
    if (target)
        target->*member = value;
}

} // namespace

// The asker's name goes into the message, to show which getter met the missing template. Callers
// have to cope with null. The method is const but the template it gives out is not, and the
// setters of the bases write through it.
CResCreature* CCreature::Template(const char* asker) const {
    if (!m_pTemplate) {
        const CExoString message = CExoString("CCreature::") + asker + "() Static CResObject NULL";
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
    // The cast isn't checked at run time, so m_pTemplate must hold nothing but a CResCreature.
    return static_cast<CResCreature*>(m_pTemplate.get());
}

CExoLocString CCreature::GetFullName() const {
    const CResCreature* source = Template("GetFullName");
    return source ? source->m_name : CExoLocString();
}

const CResRef* CCreature::GetScript(ScriptSlot slot) const {
    const CResCreature* source = Template("GetScript");
    // Null when there is no template to ask.
    return source ? source->GetScript(slot) : nullptr;
}

int CCreature::GetGender() const {
    return ValueOf(Template("GetGender"), &CResCreature::m_nGender);
}

int CCreature::GetAppearanceType() const {
    // A negative m_nAppearance means that the creature has none of its own. Zero is a real row and
    // must not fall through to the template.
    return m_nAppearance >= 0 ? m_nAppearance
                              : ValueOf(Template("GetAppearanceType"), &CResCreature::m_nAppearance);
}

void CCreature::ResetAppearanceType() {
    // Copies the template's number into the creature, so a later change to the template's
    // appearance won't show until the next reset.
    m_nAppearance = ValueOf(Template("ResetAppearanceType"), &CResCreature::m_nAppearance);
}

TableRow CCreature::GetAppearanceRow() const {
    return {RulesTable::Appearance, GetAppearanceType()};
}

bool CCreature::IsLarge() const {
    // Follows the appearance of the moment: a creature that has taken another shape is as large as
    // that shape.
    return GetAppearanceRow().Int("LargeCreature") != 0;
}

int CCreature::GetHeadType() const {
    // As with the appearance, a negative number leaves the choice to the template, and 0 is a head
    // of its own.
    return m_nHeadType >= 0 ? m_nHeadType : ValueOf(Template("GetHeadType"), &CResCreature::m_nHeadType);
}

Vector CCreature::GetDecalTint() const {
    return ValueOf(Template("GetDecalTint"), &CResCreature::m_vDecalTint);
}

int CCreature::GetRank() const {
    return ValueOf(Template("GetRank"), &CResCreature::m_nRank);
}

int CCreature::GetAutoBalance() const {
    return ValueOf(Template("GetAutoBalance"), &CResCreature::m_nAutoBalance);
}

int CCreature::GetExperienceValue() const {
    return static_cast<int>(ValueOf(Template("GetExperienceValue"), &CResCreature::m_nExperienceValue));
}

CExoString CCreature::GetSoundSet() const {
    return ValueOf(Template("GetSoundset"), &CResCreature::m_sSoundSet);
}

uint32_t CCreature::GetHealthBase() const {
    // A flag marks the override, because 0 is a possible base and couldn't serve as a sign for
    // none. With the flag set the template isn't asked, so a creature without one raises no
    // assertion here.
    return m_bHealthBaseOverride ? m_nHealthBaseOverride
                                 : ValueOf(Template("GetHealthBase"), &CResCreature::m_nHealthBase);
}

uint32_t CCreature::GetChiBase() const {
    return m_bChiBaseOverride ? m_nChiBaseOverride
                              : ValueOf(Template("GetChiBase"), &CResCreature::m_nChiBase);
}

uint32_t CCreature::GetFocusBase() const {
    return m_bFocusBaseOverride ? m_nFocusBaseOverride
                                : ValueOf(Template("GetFocusBase"), &CResCreature::m_nFocusBase);
}

uint32_t CCreature::GetDrunkBase() const {
    return m_bDrunkBaseOverride ? m_nDrunkBaseOverride
                                : ValueOf(Template("GetDrunkBase"), &CResCreature::m_nDrunkBase);
}

void CCreature::SetHealthBase(uint32_t value) {
    // From here on GetHealthBase answers with the override. The template gets the same number, so
    // whoever reads it directly agrees with the getter. The other three setters work alike.
    m_bHealthBaseOverride = true;
    m_nHealthBaseOverride = value;
    // Template is called in any case, so setting a base on a creature without a template asserts,
    // although the override has been stored.
    Store(Template("SetHealthBase"), &CResCreature::m_nHealthBase, value);
}

void CCreature::SetChiBase(uint32_t value) {
    m_bChiBaseOverride = true;
    m_nChiBaseOverride = value;
    Store(Template("SetChiBase"), &CResCreature::m_nChiBase, value);
}

void CCreature::SetFocusBase(uint32_t value) {
    m_bFocusBaseOverride = true;
    m_nFocusBaseOverride = value;
    Store(Template("SetFocusBase"), &CResCreature::m_nFocusBase, value);
}

void CCreature::SetDrunkBase(uint32_t value) {
    m_bDrunkBaseOverride = true;
    m_nDrunkBaseOverride = value;
    Store(Template("SetDrunkBase"), &CResCreature::m_nDrunkBase, value);
}
