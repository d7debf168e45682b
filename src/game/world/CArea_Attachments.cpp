// What scripts have hung on the parts of others, such as a lantern on a hand.

#include "game/world/CArea.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/world/SavedFields.h"

namespace {

// Looks the object up anew on each call and gives null when the object, its animation base or its
// model is absent, so a stored id may outlast what it names.
Gob* ModelOf(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && object->GetAnimBase() ? static_cast<Gob*>(object->GetAnimBase()->GetModel()) : nullptr;
}

} // namespace

bool CArea::Hang(const Attachment& attachment) {
    Gob* holder = ModelOf(attachment.holder);
    CZypPart* part = holder ? holder->GetPart(attachment.part.CStr()) : nullptr;
    if (!part || !ModelOf(attachment.attached))
        return false;
    ModelOf(attachment.attached)->AttachToPart(holder, part, AttachKind::Plain, AttachFlag::All);
    return true;
}

bool CArea::AttachObject(CObjectId attached, CObjectId holder, const CExoString& part) {
    const Attachment attachment{attached, holder, part};
    if (!Hang(attachment))
        return false;
    // Runs only after the hanging succeeded, so a failed call keeps the earlier record. One object
    // has one record: hung on A and then on B, it keeps only B's.
    std::erase_if(m_attachments, [&](const Attachment& other) { return other.attached == attached; });
    m_attachments.push_back(attachment);
    return true;
}

// The models tell which attachments still hold.
void CArea::SaveAttachments(SavedFields& fields) const {
    std::vector<const Attachment*> holding;
    for (const Attachment& attachment : m_attachments) {
        const Gob* model = ModelOf(attachment.attached);
        // The carrier is tested for null first, because a holder without a model also gives null,
        // and the two would match.
        if (model && model->Carrier() && model->Carrier() == ModelOf(attachment.holder))
            holding.push_back(&attachment);
    }
    auto attachment = holding.begin();
    for (SavedFields& entry : fields.AddList("Attachments", holding.size(), 0)) {
        entry.Write("Object", (*attachment)->attached);
        entry.Write("Holder", (*attachment)->holder);
        // The step to the next record sits in the last write, so it must stay last.
        entry.Write("Part", (*attachment++)->part);
    }
}

// Restores the records alone, behind those already in the list, and hangs no model itself.
void CArea::LoadAttachments(const SavedFields& fields) {
    for (const SavedFields& entry : fields.GetList("Attachments"))
        m_attachments.push_back({entry.Value<CObjectId>("Object"), entry.Value<CObjectId>("Holder"),
                                 entry.Value<CExoString>("Part")});
}
