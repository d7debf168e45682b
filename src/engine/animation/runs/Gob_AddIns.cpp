// The models that lend their animations to an object, highest priority first.

#include "engine/animation/runs/RunList.h"
#include "engine/models/Model.h"
#include "engine/models/ModelRegistry.h"
#include "platform/text/Ascii.h"

#include <vector>

// Keeps the lending models in a list sorted by falling priority and finds them by name regardless
// of case, where a null name matches nothing. Each entry stands for one reference to its model,
// taken when it is first loaded and given back when it is removed. Removal also ends the runs that
// play the model's animations.
int Gob::GetAddInAnimationIndex(const char* modelName) {
    for (int i = 0; modelName && i < m_addInAnimations.count; i++) {
        if (EqualsIgnoringCase(m_addInAnimations[i].model->m_name, modelName))
            return i;
    }
    return -1;
}

bool Gob::IsAddInAnimationLoaded(const char* modelName) {
    return GetAddInAnimationIndex(modelName) >= 0;
}

void Gob::GetAddInAnimations(List<Model*>& models) {
    models.count = 0;
    for (const AddInAnimData& entry : m_addInAnimations)
        models.Add(entry.model);
}

// Loading a listed model again only moves it to its new priority, without a second reference. An
// unknown name leaves the list as it was.
bool Gob::LoadAddInAnimations(const char* modelName, int priority) {
    Model* model = nullptr;
    if (const int index = GetAddInAnimationIndex(modelName); index >= 0) {
        model = m_addInAnimations[index].model;
        m_addInAnimations.DelIndex(index);
    } else {
        model = FindModel(modelName);
        if (!model)
            return false;
        model->AddRef(this);
    }

    int place = 0;
    // Equal priorities keep their order of loading: a 3 added to 5, 3, 1 goes to index 2.
    while (place < m_addInAnimations.count && m_addInAnimations[place].priority >= priority)
        place++;
    m_addInAnimations.Insert({model, priority}, place);
    return true;
}

bool Gob::RemoveAddInAnimations(const char* modelName) {
    if (modelName) {
        const int index = GetAddInAnimationIndex(modelName);
        if (index >= 0)
            RemoveAddInAnimationModel(index);
        return index >= 0;
    }

    const SafePointer<Gob> alive = this;
    // Ending runs can call back into the object, which may delete it or change the list. The count
    // taken at the start limits the passes, even if a callback loads more models.
    for (int left = m_addInAnimations.count; left > 0 && alive && m_addInAnimations.count > 0; left--)
        RemoveAddInAnimationModel(m_addInAnimations.count - 1);
    return true;
}

void Gob::RemoveAddInAnimationModel(int index) {
    Model* model = m_addInAnimations[index].model;
    m_addInAnimations.DelIndex(index);

    // The runs are chosen first, because their callbacks may reorder the list, and none may outlive the
    // model.
    std::vector<SafePointer<AnimRun>> doomed;
    for (int i = m_animRuns.count - 1; i >= 0; i--) {
        if (m_animRuns[i]->m_pAnimation && m_animRuns[i]->m_pAnimation->m_model == model)
            doomed.emplace_back(m_animRuns[i]);
    }
    for (const SafePointer<AnimRun>& run : doomed) {
        // An earlier callback may have deleted this run already, hence the first test. After a
        // false result the run list must not be touched again.
        if (run && !DeleteRunAt(*this, m_animRuns.IndexOf(run), false))
            break;
    }
    // The reference is held until here so that the model outlasts its runs. The local pointer is
    // needed because the entry has left the list.
    model->DelRef(this);
}
