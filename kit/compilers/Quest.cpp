// NAME.quest: a quest of the journal. Its words stand in place, or are the names of texts (Texts.h).
//
//     name "The Last Lamp"
//     summary "Find the lamplighter."         the description, until a task brings another
//     side                                    not a part of the main story
//     group 1                                 any one task completes it; with "group 1 all" it takes them all
//         task 1 "Talk to Teveth"
//             summary "He is by his bench."   shown when the player chooses the task
//             before "You are late."          the quest's description when the task is due
//             after "He gave you his pole."   and when it is done
//             next 2                          the group that follows, or "next end" to complete the quest
//
// Scripts know groups and tasks by these numbers; no two tasks of a quest may share one. A "next" counts only
// for the task that completes its group, so one that stands directly under a group is given to all its tasks.
// Nothing but a "next end" completes a quest, so each needs one.

#include "kit/formats/Quest.h"

#include "kit/compilers/Texts.h"

#include <set>

namespace kit {

namespace {

int IdentifierOf(const SourceLine& line) {
    return static_cast<int>(line.Integer(1, 0, INT32_MAX));
}

class QuestCompiler {
public:
    explicit QuestCompiler(Job& job)
        : m_job(job)
        , m_texts(job) {}

    Quest Compile() {
        const auto lines = m_job.Lines();
        for (const auto& line : lines)
            if (line.Word(0) == "group" && !m_groups.try_emplace(IdentifierOf(line), m_groups.size()).second)
                line.Fail("there is a group " + line.Word(1) + " already");

        Quest quest;
        for (const auto& line : lines) {
            const std::string& word = line.Word(0);
            if (word == "name")
                quest.name = m_texts.FindAlone(line);
            else if (word == "summary")
                quest.summary = m_texts.FindAlone(line);
            else if (word == "side")
                quest.type = 1;
            else if (word == "group")
                quest.groups.push_back(ReadGroup(line));
            else
                line.Fail("a quest has no \"" + word + "\"");
        }
        if (!quest.name || quest.groups.empty())
            m_job.Place().Fail("a quest needs a name and a group");
        if (!m_ends)
            m_lastGroup.Fail("the quest can't be finished: its last group needs \"next end\"");
        return quest;
    }

private:
    Quest::Group ReadGroup(const SourceLine& line) {
        Quest::Group group{IdentifierOf(line), line.words.size() > 2 && line.Word(2) == "all"};
        line.EndsAfter(group.needsAllTasks ? 3 : 2);
        m_lastGroup = line;
        int next = Quest::Task::NoGroup;
        for (const auto& child : line.children) {
            if (child.Word(0) == "next")
                next = ReadNext(child);
            else if (child.Word(0) == "task")
                group.tasks.push_back(ReadTask(child));
            else
                child.Fail("\"task\" or \"next\" is expected here");
        }
        if (group.tasks.empty())
            line.Fail("a group needs a task");
        const std::string name = m_job.Name() + " " + std::to_string(group.identifier);
        m_job.Define("group", name);
        for (auto& task : group.tasks) {
            m_job.Define("task", name + " " + std::to_string(task.identifier));
            if (task.nextGroup == Quest::Task::NoGroup)
                task.nextGroup = next;
        }
        return group;
    }

    Quest::Task ReadTask(const SourceLine& line) {
        Quest::Task task{IdentifierOf(line), m_texts.FindAt(line, 2)};
        if (!m_tasks.insert(task.identifier).second)
            line.Fail("there is a task " + line.Word(1) + " already");
        for (const auto& child : line.children) {
            const std::string& word = child.Word(0);
            if (word == "summary")
                task.summary = m_texts.FindAlone(child);
            else if (word == "before")
                task.before = m_texts.FindAlone(child);
            else if (word == "after")
                task.after = m_texts.FindAlone(child);
            else if (word == "next")
                task.nextGroup = ReadNext(child);
            else if (!IsVariant(line, child))
                child.Fail("a task has no \"" + word + "\"");
        }
        return task;
    }

    int ReadNext(const SourceLine& line) {
        line.EndsAfter(2);
        if (line.Word(1) == "end") {
            m_ends = true;
            return Quest::Task::QuestCompletes;
        }
        const auto group = m_groups.find(IdentifierOf(line));
        if (group == m_groups.end())
            line.Fail("there is no group " + line.Word(1));
        return group->second;
    }

    Job& m_job;
    const TextNumbers m_texts;
    std::map<int, int> m_groups; // indices, by identifier
    std::set<int> m_tasks;
    SourcePlace m_lastGroup;
    bool m_ends = false;
};

} // namespace

void CompileQuest(Job& job) {
    job.Write(job.Name() + ".qst", WriteQuest(QuestCompiler(job).Compile()));
}

} // namespace kit
