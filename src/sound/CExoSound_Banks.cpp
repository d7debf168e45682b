// The cue sheet and its banks, and the banks that are shared by a use count.

#include "core/base/CExoBase.h"
#include "core/base/CExoFile.h"
#include "core/base/Log.h"
#include "core/formats/TextLines.h"
#include "core/resources/CExoResMan.h"
#include "sound/CExoSound.h"

#include <functional>

namespace {

// The log tells by these numbers what was wrong with the cue sheet.
enum class SheetFault {
    None = 0,
    DoesNotOpen = 1169,
    Empty = 1172,
    ReadsShort = 1179,
    NoFirstToken = 1183,
    NoBanks = 1185,
    BankNameMissing = 1205,
    NoCueCount = 1228,
    NoCues = 1230,
    CueWithoutName = 1261,
    CueWithoutIndex = 1264,
};

// The sheet is read into this first, so a faulty one leaves the engine's own lists untouched.
struct CueSheet {
    std::vector<CExoString> banks;
    std::vector<std::unique_ptr<CSoundCueBank>> cues;
};

int ToInteger(const std::string& text) {
    return CExoString(text.c_str()).AsINT();
}

// A line is "bank index,name,cue index". One whose indices lead nowhere is left out.
SheetFault ReadCueLine(const std::string& line, CueSheet& sheet) {
    constexpr int HighestCueIndex = 0xFFFF;
    TextLines tokens(line, ",", ",");
    std::string bank, name, index;
    if (!tokens.Next(bank) || !tokens.Next(name))
        return SheetFault::CueWithoutName;
    if (!tokens.Next(index))
        return SheetFault::CueWithoutIndex;
    const int bankIndex = ToInteger(bank), cueIndex = ToInteger(index);
    // With three banks the indices 0 to 2 pass. A bad line is only logged and reading goes on.
    // LoadSoundCueList later indexes its banks with this number unchecked, so the test here must
    // stay.
    if (bankIndex < 0 || bankIndex >= std::ssize(sheet.banks) || cueIndex < 0 || cueIndex > HighestCueIndex) {
        LogLine("LoadSoundCueList: the cue '%s' lies in no bank\n", name.c_str());
        return SheetFault::None;
    }
    CSoundCueBank& cue = *sheet.cues.emplace_back(std::make_unique<CSoundCueBank>());
    cue.name = name.c_str();
    cue.bankIndex = bankIndex;
    cue.cueIndex = cueIndex;
    return SheetFault::None;
}

// The sheet holds the number of banks, their names one to a line, the number of cues, and then the
// cue lines. With the banks GUI and VFX, the line "1,zap,0" puts the cue zap into VFX.
SheetFault ParseCueSheet(const std::string& text, CueSheet& sheet) {
    TextLines lines(text, "\r\n", "\r\n");
    std::string line;
    if (!lines.Next(line))
        return SheetFault::NoFirstToken;
    const int bankCount = ToInteger(line);
    if (bankCount <= 0)
        return SheetFault::NoBanks;
    // A bank's position in this list is the index by which cue lines refer to it.
    while (std::ssize(sheet.banks) < bankCount) {
        if (!lines.Next(line))
            return SheetFault::BankNameMissing;
        sheet.banks.emplace_back(line.c_str());
    }

    if (!lines.Next(line))
        return SheetFault::NoCueCount;
    const int cueCount = ToInteger(line);
    if (cueCount <= 0)
        return SheetFault::NoCues;
    // Fewer lines than announced are accepted, and surplus ones are not read. Only a malformed
    // line spoils the sheet.
    for (int i = 0; i < cueCount && lines.Next(line); ++i)
        if (const SheetFault fault = ReadCueLine(line, sheet); fault != SheetFault::None)
            return fault;
    return SheetFault::None;
}

SheetFault ReadCueSheet(CueSheet& sheet) {
    CExoFile file("SOUND:cuesheet", RESTYPE_TXT, CExoFile::ACCESSMODE_READ);
    if (!file.IsOpen())
        return SheetFault::DoesNotOpen;
    // An empty or negative size is refused before it becomes the length of a string.
    if (file.GetSize() <= 0)
        return SheetFault::Empty;
    std::string text(file.GetSize(), '\0');
    if (file.Read(text.data(), 1, text.size()) != text.size())
        return SheetFault::ReadsShort;
    return ParseCueSheet(text, sheet);
}

// A binary search that ignores case. It stays within the list also when that isn't sorted as it should be.
template <class Item, class NameOf>
std::optional<size_t> FindSorted(const std::vector<Item>& items, const CExoString& name, NameOf nameOf) {
    // The range excludes its end, so `middle` is a valid position and each turn shrinks the range.
    // With five items it looks at position 2 first, then at 1 for an earlier name or at 4 for a
    // later one. std::invoke lets `nameOf` be a field, as for cues, or a method, as for wave
    // banks.
    for (size_t first = 0, end = items.size(); first < end;) {
        const size_t middle = first + (end - first) / 2;
        const int order = _stricmp(name.CStr(), std::invoke(nameOf, items[middle]).CStr());
        if (order == 0)
            return middle;
        if (order < 0)
            end = middle;
        else
            first = middle + 1;
    }
    return std::nullopt;
}

// Gives the bank of that name with one more use, or null when the list has none.
template <class Bank>
Bank* ShareBank(const std::vector<std::unique_ptr<Bank>>& banks, const CExoString& name) {
    // These lists are in order of loading and not sorted, so they are searched from the front.
    // Callers pass the name in lower case.
    for (const auto& bank : banks) {
        if (bank->GetSoundBank()->GetName() == name) {
            bank->AddUse();
            return bank.get();
        }
    }
    return nullptr;
}

// Adds the bank to the list with its first use. Null when it can't be read.
template <class Bank>
Bank* LoadBank(std::vector<std::unique_ptr<Bank>>& banks, const CExoString& name) {
    auto bank = std::make_unique<Bank>();
    // The bank enters the list only once it has been read; a failed one is freed on return. The
    // pointer handed out survives later growth of the list, as the list holds pointers and not the
    // banks themselves.
    if (!bank->Init(name))
        return nullptr;
    bank->AddUse();
    return banks.emplace_back(std::move(bank)).get();
}

// The game may still hold a bank that has gone with its area.
template <class Bank>
bool IsListed(const std::vector<std::unique_ptr<Bank>>& banks, const Bank* bank) {
    // Compares addresses and never looks into the bank, so a pointer to one that has been freed
    // can be tested. Null is not listed either.
    return std::ranges::find(banks, bank, &std::unique_ptr<Bank>::get) != banks.end();
}

} // namespace

int CExoSound::LoadSoundCueList() {
    CueSheet sheet;
    if (const SheetFault fault = ReadCueSheet(sheet); fault != SheetFault::None) {
        LogLine("LoadSoundCueList FAIL: Line:%i\n", static_cast<int>(fault));
        return 0;
    }
    for (const CExoString& name : sheet.banks) {
        // Taken before the wave bank is added, so it is the position of both new banks. The two
        // lists must stay parallel: FindBank searches one and its result is used for the other.
        const auto index = static_cast<int32_t>(m_waveBanks.size());
        m_waveBanks.push_back(std::make_unique<CWaveBank>(name));
        m_soundBanks.push_back(std::make_unique<CSoundBank>(*m_waveBanks.back(), index));
    }
    // Nothing sorts the cues or the banks after this, yet both are found by binary search. The
    // sheet itself has to list them by name, ignoring case, or some won't be found.
    m_cues = std::move(sheet.cues);
    // Banks get plain pointers to the cues, which m_cues goes on owning.
    for (const auto& cue : m_cues)
        m_soundBanks[cue->bankIndex]->AddCue(cue.get());
    return 1;
}

void CExoSound::ActivateResidentBanks() {
    constexpr struct {
        const char* name;
        int streamed;
    } Banks[] = {{"GUI", 0}, {"GUISTREAM", 1}, {"COMBATBANK", 1}, {"VFX", 1}, {"MUSICBANK", 1}};

    // This bank is kept apart from m_waveBanks, so a search by name doesn't find it there.
    m_pBlankWaveBank = std::make_unique<CWaveBank>("Blank");
    m_pBlankWaveBank->Activate(0, {});
    // A bank that the sheet lacks only causes warnings. PartialShutdown counts on this, as it
    // comes here even when the sheet could not be read.
    for (const auto& [name, streamed] : Banks) {
        ActivateWaveBank(name, streamed);
        ActivateSoundBank(name, streamed);
    }
}

CSoundCueBank* CExoSound::GetSoundCueBank(const CExoString& name) const {
    if (!m_bSoundOn || name.IsEmpty())
        return nullptr;
    const auto index = FindSorted(m_cues, name, &CSoundCueBank::name);
    return index ? m_cues[*index].get() : nullptr;
}

CSoundCueBank* CExoSound::GetWantedCue(const CExoString& name) const {
    CSoundCueBank* cue = GetSoundCueBank(name);
    // An empty name, or sound that is off, is no missing cue and goes unreported.
    if (!cue && m_bSoundOn && !name.IsEmpty())
        CExoResMan::ReportMissing("sound cue", name.CStr());
    return cue;
}

CSoundBank* CExoSound::GetSoundBank(uint32_t index) const {
    if (!m_bSoundOn)
        return nullptr;
    // The index is unsigned, so a negative number turned into one becomes huge and fails this test
    // as well.
    if (index < m_soundBanks.size())
        return m_soundBanks[index].get();
    CExoDebug::Assert(__LINE__, __FILE__, "CExoSound::GetSoundBank() SoundBank index out of range");
    return nullptr;
}

CWaveBank* CExoSound::GetWaveBank(uint32_t index) const {
    if (!m_bSoundOn)
        return nullptr;
    if (index < m_waveBanks.size())
        return m_waveBanks[index].get();
    CExoDebug::Assert(__LINE__, __FILE__, "CExoSound::GetWaveBank() WaveBank index out of range");
    return nullptr;
}

std::optional<size_t> CExoSound::FindBank(const CExoString& name) const {
    return FindSorted(m_waveBanks, name, &CWaveBank::GetName);
}

CWaveBank* CExoSound::FindWaveBank(const CExoString& name) const {
    const auto index = FindBank(name);
    return index ? m_waveBanks[*index].get() : nullptr;
}

CSoundBank* CExoSound::GetActiveBank(const CSoundCueBank* entry) const {
    CSoundBank* bank = entry ? GetSoundBank(entry->bankIndex) : nullptr;
    return bank && bank->ActivateSoundAndWaveBanks() ? bank : nullptr;
}

int CExoSound::ActivateWaveBank(const CExoString& name, int flag) {
    if (CWaveBank* bank = FindWaveBank(name))
        return bank->Activate(flag, {});
    CExoDebug::Warning(__LINE__, __FILE__, "CExoSound::ActivateWaveBank() WaveBank doesnt exist");
    return 0;
}

int CExoSound::ActivateSoundBank(const CExoString& name, int flag) {
    if (const auto index = FindBank(name)) {
        // Activate takes no flag, so the bank must have it beforehand.
        m_soundBanks[*index]->m_bActivationFlag = flag;
        return m_soundBanks[*index]->Activate({});
    }
    CExoDebug::Warning(__LINE__, __FILE__, "CExoSound::ActivateSoundBank() SoundBank doesnt exist");
    return 0;
}

void CExoSound::AcquireSoundSet(const CExoString& name, CSoundSet** set) {
    // Ten milliseconds. A set released more recently is spared, so that it can be taken up again
    // without loading.
    constexpr uint64_t KeptMicroseconds = 10'000;
    if (name.IsEmpty())
        return;
    *set = ShareBank(m_soundSets, name.LowerCase());
    if (*set)
        return;
    *set = LoadBank(m_soundSets, name.LowerCase());
    if (!*set)
        return;
    // The new set takes the place of one that nobody has used for a while.
    const uint64_t now = g_pExoBase->m_timers.GetHighResolutionTimer();
    // Searched from the newest to the oldest. The set just loaded already has a use and can't be
    // picked. At most one set goes for each one loaded.
    const auto unused = std::find_if(m_soundSets.rbegin(), m_soundSets.rend(), [&](const auto& other) {
        return other->GetUseCount() == 0 && now - other->m_nReleaseTime >= KeptMicroseconds;
    });
    // A reverse iterator's base lies one past its element: for position 2, base() gives 3, and
    // stepping on first gives 2.
    if (unused != m_soundSets.rend())
        m_soundSets.erase(std::next(unused).base());
}

void CExoSound::UnacquireSoundSet(CSoundSet** set) {
    // The caller's pointer is emptied in any case. Whether the set is listed is asked before its
    // use count, because a set that went with its area must not be touched.
    CSoundSet* released = std::exchange(*set, nullptr);
    if (!IsListed(m_soundSets, released) || released->GetUseCount() == 0)
        return;
    released->RemoveUse();
    released->m_nReleaseTime = g_pExoBase->m_timers.GetHighResolutionTimer();
}

// The result is 0 both for a bank that was already there and for one that can't be read, so the
// caller has to look at the pointer to tell them apart. Lower case keeps one bank from being
// loaded twice under two spellings.
int CExoSound::AcquireVOSoundBank(const CExoString& name, CVOSoundBank** bank) {
    if (name.IsEmpty())
        return 0;
    *bank = ShareBank(m_voBanks, name.LowerCase());
    if (*bank)
        return 0;
    *bank = LoadBank(m_voBanks, name.LowerCase());
    return *bank != nullptr;
}

void CExoSound::UnacquireVOSoundBank(CVOSoundBank** bank) {
    // A bank without uses stays loaded until ReleaseSounds, so the next request for it finds it in
    // the list.
    if (CVOSoundBank* released = std::exchange(*bank, nullptr); HasVOBank(released))
        released->RemoveUse();
}

bool CExoSound::HasVOBank(const CVOSoundBank* bank) const {
    return IsListed(m_voBanks, bank);
}
