/*
 * Runs a two-step panel for building a hero: points are shared out over the stats, and then the
 * starting styles are paged through. Button and pointer input end up in the same few methods,
 * which branch on m_nStep; SetupMode is where that step changes, together with what is visible and
 * where it stands. The constructor reads the table of places and creates the controls first,
 * because the later calls position and fill them. A stat's value is kept in its progress bar, and
 * m_nPointsLeft has to move by the opposite amount. Resource images opened on the way are
 * recorded, and the destructor gives them back.
 */
#include "game/menus/newgame/CPanelCharacterModelSelect.h"

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "core/resources/CExoResMan.h"
#include "game/Game.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/world/TableRow.h"

namespace {

constexpr uint32_t PointsFormat = 2343, StatsTitle = 43908, StylesTitle = 43911;
constexpr float StepTime = 0.1f, BarStepTime = 0.1f, SelectionTime = 0.2f;

// Rows of the table of places. All but the room and the points have two rows for each control, one a step.
namespace Place {
// The row for a control is first + 2 * index + step. With three stats, Bars covers rows 6 to 11,
// and Captions ends at 19 + 2 * 2 + 1 = 24, the last entry of m_lstLayout. A new control or stat
// shifts the rows after it, so this enum, the table and the array size must change together.
enum { Room = 1, Arrows = 2, Bars = 6, PointsLeft = 12, Numbers = 13, Captions = 19 };
}

const CExoString DataFolder = "HD0:\\Data\\";

} // namespace

CPanelCharacterModelSelect::CPanelCharacterModelSelect(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    using Screen = CPanelCharacterModelSelect;
    ReadPlaces();
    LoadLayout();
    AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept}, this, &Screen::OnSelectButton);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this, &Screen::OnBackButton);
    AddEvent(GuiEvent::Up, this, &Screen::OnUp);
    AddEvent(GuiEvent::Down, this, &Screen::OnDown);
    AddEvent(GuiEvent::Left, this, &Screen::OnLeft);
    AddEvent(GuiEvent::Right, this, &Screen::OnRight);
    AddEvent(GuiEvent::LeftButtonUp, this, &Screen::OnClick);
    m_styleDescription.BindScrolling(*this);

    // The points have a single place because they are seen in one step only, so SetupMode doesn't
    // move them.
    m_pointsLeft.SetExtent(m_lstLayout[Place::PointsLeft]);
    // The bars must start at LeastStat: m_nPointsLeft starts as StatTotal less LeastStat for each
    // stat, and any other start would break that total.
    for (StatRow& row : m_rows) {
        row.bar.SetMaxValue(GreatestStat);
        row.bar.SetCurValue(LeastStat);
        ShowNumber(row.number, LeastStat);
        ShowNumber(row.pool, LeastStat);
    }
    LoadStyles();
    SetStyle(0);
    LoadRoom();
    SendControlToBack(&m_room);
    m_room.SetExtent(m_lstLayout[Place::Room]);
    // SetupMode comes before MoveStatSelectTo, which measures the chosen bar and would otherwise
    // frame the place it had before. The move ends in SetStat(0), and that writes the first
    // description and the count of points.
    SetupMode(StatsStep, 0);
    MoveStatSelectTo(0, 0);
    GrabModelView();
}

// Matches the successful AddResourceImageFile calls one for one, since AddImage records a name
// once and leaves failures out.
CPanelCharacterModelSelect::~CPanelCharacterModelSelect() {
    for (const CExoString& image : m_images)
        g_pExoResMan->RemoveResourceImageFile(image);
}

void CPanelCharacterModelSelect::ReadPlaces() {
    enum Column { Left = 1, Top, Width, Height };
    C2DA table("gui_char_model");
    table.Load2DArray();
    for (int index = 0; index < std::ssize(m_lstLayout); ++index) {
        const TableRow row(&table, index);
        m_lstLayout[index] = {row.Int(Left), row.Int(Top), row.Int(Width), row.Int(Height)};
    }
}

void CPanelCharacterModelSelect::LoadLayout() {
    static constexpr std::array Qualities = {"Power", "Speed", "Range", "Defense", "Special"};
    // These names are references to the two lists, in the order of eCustomSteps: entry 0 is for
    // the stats and entry 1 for the styles.
    auto& [ofStats, ofStyles] = m_controlsOfStep;
    StartLoadFromLayout("char_model");
    InitControl(m_room, "LabelRoom");
    InitControl(m_title, "LabelTitle");
    InitCaptions({"LabelModelBorder", "LabelButtonA", "LabelButtonB", "LabelBorder"});
    InitControl(m_acceptText, "LabelButtonAText");
    InitControl(m_backText, "LabelButtonBText");

    InitControl(m_statDescription, "LabelDesc");
    InitControl(m_pointsLeft, "LabelPointsLeft");
    InitControl(m_selection, "LabelCurrentStat");
    // A control in one of these lists fades in and out with its step. The bars, numbers and
    // captions of the stats are left out on purpose, as they stay on screen in both steps and
    // SetupMode moves them instead.
    ofStats = {&m_pointsLeft, &m_selection, &InitCaption("LabelStatsBG"), &InitCaption("LabelDpad"),
               &InitCaption("LabelDPadText")};
    for (size_t stat = 0; stat < StatCount; ++stat) {
        StatRow& row = m_rows[stat];
        InitControl(row.caption, FormatText("Label%s", StatNames[stat]));
        InitControl(row.bar, FormatText("Progress%s", StatNames[stat]));
        InitControl(row.number, FormatText("Label%sStat", StatNames[stat]));
        InitControl(row.pool, FormatText("Label%sStat", PoolNames[stat]));
        ofStats.push_back(&row.pool);
        ofStats.push_back(&InitCaption(FormatText("Label%s", PoolNames[stat])));
    }

    InitControl(m_arrows[0], "LabelLeftArrow");
    InitControl(m_arrows[1], "LabelRightArrow");
    InitControl(m_styleName, "LabelStyle");
    InitControl(m_styleText, "LabelStyleDesc", Unlisted);
    InitControl(m_styleDescription, "LBStyleDesc");
    ofStyles = {&m_arrows[0], &m_arrows[1], &m_styleName, &m_styleDescription,
                &InitCaption("LabelCurrentName")};
    for (size_t quality = 0; quality < Qualities.size(); ++quality) {
        InitControl(m_styleBars[quality], FormatText("PB%s", Qualities[quality]));
        ofStyles.push_back(&m_styleBars[quality]);
        ofStyles.push_back(&InitCaption(FormatText("Label%s", Qualities[quality])));
    }
    StopLoadFromLayout();
}

// Keeps the table's row number with each style, because the position in m_lstStyles differs from
// it as soon as one row is passed over. Names and descriptions are looked up by the row.
void CPanelCharacterModelSelect::LoadStyles() {
    for (int index = 0; index < RowCount(RulesTable::Styles); ++index)
        if (const TableRow row(RulesTable::Styles, index); row.Int("StartingStyle"))
            m_lstStyles.push_back({index, DataFolder + row.Text(StyleColumn::StyleImage)});
}

// Returns true if the image is open afterwards, whether it was opened now or earlier. A failed
// name isn't recorded, so the next call with it tries again.
bool CPanelCharacterModelSelect::AddImage(const CExoString& name) {
    if (std::ranges::find(m_images, name) != m_images.end())
        return true;
    if (!g_pExoResMan->AddResourceImageFile(name, false, true, 0))
        return false;
    m_images.push_back(name);
    return true;
}

// A missing image gives only a warning and the screen carries on. The camera is activated only if
// the layout loaded.
void CPanelCharacterModelSelect::LoadRoom() {
    constexpr std::pair<const char*, const char*> Images[] = {
        {"AUI0_01", "Could Not Load MODELSELECT_RIM_ROOM"},
        {"AUI0-a", "Could Not Load MODELSELECT_RIM_ROOM2"},
        {"AUI0_01-a", "Could Not Load MODELSELECT_RIM_ROOM_ALIGNED"}};
    for (const auto& [image, warning] : Images)
        if (!AddImage(DataFolder + image))
            CExoDebug::Warning(__LINE__, __FILE__, warning);
    if (m_room.m_pScene->LoadLayout("AUI0"))
        m_room.m_pScene->ActivateCameraParms();
}

// Switches the screen to a step. Both lists get a fade: the step's own goes from 0 to 1, and the
// other from 1 to 0. Replace is used so that a quick change of step doesn't queue behind a fade
// still running.
void CPanelCharacterModelSelect::SetupMode(eCustomSteps step, float seconds) {
    m_nStep = step;
    m_title.m_Text.m_Params.SetStrRef(step == StatsStep ? StatsTitle : StylesTitle);
    for (const eCustomSteps owner : {StatsStep, StylesStep}) {
        const float alpha = owner == step ? 1 : 0;
        for (CGuiControl* control : m_controlsOfStep[owner])
            control->m_EventScheduler.AddEventFade(1 - alpha, alpha, FadeStep, seconds, 0,
                                                   GuiEventType::Replace);
    }
    m_statDescription.m_nFlags.visible = step == StatsStep;

    // For example, the bar of stat 1 in the styles step has row 6 + 2 * 1 + 1 = 9.
    const auto place = [&](int first, size_t index) { return m_lstLayout[first + 2 * index + step]; };
    for (size_t side = 0; side < m_arrows.size(); ++side)
        m_arrows[side].SetExtent(place(Place::Arrows, side));
    for (size_t stat = 0; stat < StatCount; ++stat) {
        m_rows[stat].bar.SetExtent(place(Place::Bars, stat));
        m_rows[stat].number.SetExtent(place(Place::Numbers, stat));
        m_rows[stat].caption.SetExtent(place(Place::Captions, stat));
    }
}

// Spends delta points on the selected stat, or takes them back if delta is negative. With 1 point
// left, +1 leaves 0 and a further +1 is refused, since 0 < 1; -1 passes that test and is stopped
// only at LeastStat. A refused change leaves everything as it was. A delta of 0 changes no value
// but rewrites the texts.
void CPanelCharacterModelSelect::SetStat(int delta) {
    StatRow& row = m_rows[m_nSelectedStat];
    const int value = row.bar.m_nCurValue + delta;
    if (m_nPointsLeft < delta || value < LeastStat)
        return;
    m_nPointsLeft -= delta;
    row.bar.SetCurValue(value, BarStepTime);
    ShowNumber(row.number, value);
    ShowNumber(row.pool, value);
    m_statDescription.m_Text.m_Params.SetStrRef(StatDescriptions[m_nSelectedStat]);
    m_pointsLeft.m_Text.m_Params.SetText(FormatText(FetchText(PointsFormat).CStr(), m_nPointsLeft));
}

void CPanelCharacterModelSelect::MoveStatSelectTo(int stat, float seconds) {
    m_nSelectedStat = stat;
    const CGuiExtent& bar = m_rows[stat].bar.m_Extent;
    const int frame = m_selection.m_Border.m_Params.m_nDimension;
    // The frame is drawn around the bar, so the extent grows by the border on every side: a bar at
    // 50, 100 of 200 by 20 with a border of 4 gives 46, 96 and 208 by 28.
    m_selection.m_EventScheduler.AddEventMove(
        m_selection.m_Extent,
        {bar.left - frame, bar.top - frame, bar.width + 2 * frame, bar.height + 2 * frame}, seconds, 0,
        GuiEventType::Replace);
    SetStat(0);
}

// The styles form a ring.
void CPanelCharacterModelSelect::SetStyle(int index) {
    // An empty list has to leave here, before the remainder below divides by count.
    const int count = static_cast<int>(m_lstStyles.size());
    if (count == 0)
        return;
    // Adding count keeps the remainder from going negative: with 5 styles, -1 becomes 4 and 5
    // becomes 0. This holds for an index down to -count, and callers move by one.
    m_nCurrentStyle = (index + count) % count;
    const StyleInfo& style = m_lstStyles[m_nCurrentStyle];
    m_styleName.m_Text.m_Params.SetStrRef(NameOfStyle(style.m_nStyleRow));
    m_styleDescription.ShowIn(m_styleText, FetchText(DescriptionOfStyle(style.m_nStyleRow)));
    AddImage(style.m_sRimPath);
}

void CPanelCharacterModelSelect::Change(int delta) {
    Gui().PlayGuiSound(GuiSound::Move);
    if (m_nStep == StatsStep)
        SetStat(delta);
    else
        SetStyle(m_nCurrentStyle + delta);
}

// Wraps round in both directions: with three stats, going up from 0 gives (0 - 1 + 3) % 3 = 2. The
// styles step has no stat to choose, so the call does nothing there.
void CPanelCharacterModelSelect::ChooseStat(int step) {
    constexpr int Count = StatCount;
    if (m_nStep != StatsStep)
        return;
    Gui().PlayGuiSound(GuiSound::Move);
    MoveStatSelectTo((m_nSelectedStat + step + Count) % Count, SelectionTime);
}

// In the stats step all points must be spent before the styles appear, and entering them starts
// again at the first style. In the styles step the panel closes and the hero selection, if it is
// open, shows its hero again.
void CPanelCharacterModelSelect::OnSelectButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Accept);
    if (m_nStep == StylesStep) {
        Gui().DeletePanel(Type);
        if (auto* selection = Gui().Find<CPanelCharacterSelect>())
            selection->UseCustomData();
    } else if (m_nPointsLeft > 0) {
        CPanelConfirmation::Tell(PointsLeftText);
    } else {
        SetupMode(StylesStep, StepTime);
        SetStyle(0);
    }
}

// Going back from the styles keeps the shared-out points, because the bars and m_nPointsLeft
// aren't reset.
void CPanelCharacterModelSelect::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    if (m_nStep == StylesStep)
        SetupMode(StatsStep, StepTime);
    else
        Gui().DeletePanel(Type);
}

// Up and right react to +GuiPress, down and left to -GuiPress, so each of the four handlers
// ignores every other value.
void CPanelCharacterModelSelect::OnUp(CGuiControl*, long value) {
    if (value == GuiPress)
        ChooseStat(-1);
}

void CPanelCharacterModelSelect::OnDown(CGuiControl*, long value) {
    if (value == -GuiPress)
        ChooseStat(1);
}

void CPanelCharacterModelSelect::OnLeft(CGuiControl*, long value) {
    if (value == -GuiPress)
        Change(-1);
}

void CPanelCharacterModelSelect::OnRight(CGuiControl*, long value) {
    if (value == GuiPress)
        Change(1);
}

// The screen has no buttons, so its legends, arrows and bars stand in for them. A click on a bar moves the
// stat towards the pointer.
void CPanelCharacterModelSelect::OnClick(CGuiControl*, long value) {
    // The legends are tested first because they work in both steps. They pass the value on, so the
    // called handler still decides whether it counts as a press.
    const GuiPoint pointer = m_title.PointerPosition();
    const auto isOver = [&](const CGuiControl& control) {
        return control.m_Extent.Contains(pointer.x, pointer.y);
    };
    if (isOver(m_acceptText))
        return OnSelectButton(nullptr, value);
    if (isOver(m_backText))
        return OnBackButton(nullptr, value);
    if (m_nStep == StylesStep) {
        if (isOver(m_arrows[0]) || isOver(m_arrows[1]))
            Change(isOver(m_arrows[0]) ? -1 : 1);
        return;
    }
    for (int stat = 0; stat < std::ssize(m_rows); ++stat) {
        const CGuiProgressBar& bar = m_rows[stat].bar;
        if (!isOver(bar))
            continue;
        // The clicked stat must be selected first, since Change acts on the selected one.
        MoveStatSelectTo(stat, SelectionTime);
        // The filled part ends at left + width * value / GreatestStat. If a bar at 100 is 200 wide
        // and half full, that is 200: a click at 150 takes a point away and one at 250 adds one.
        // Multiplying before dividing matters, as value / GreatestStat alone would be cut to 0 for
        // any value below the greatest.
        Change(pointer.x < bar.m_Extent.left + bar.m_Extent.width * bar.m_nCurValue / GreatestStat ? -1 : 1);
    }
}
