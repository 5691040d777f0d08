/*
 * Shows a library's presets as a sorted list, narrows them by tags and search text, and changes
 * the tags of the selected ones. Changes in the library's tree just trigger an asynchronous
 * update; handleAsyncUpdate() then has the model filter again, and showRows() hands the rows to
 * the list. Selections go the other way, from the list through the model's onSelection to
 * showDetails(), which fills the member selected. That vector, not the row numbers, carries a
 * selection over to new rows, and tags are put on and taken off its presets.
 */
#include "PresetTable.h"

#include "instrument/common/Identifiers.h"

namespace fennik
{

static constexpr int detailsHeight = 114, searchHeight = 26, gap = 4;

static juce::Colour getContrast (juce::Colour background)
{
    return background.getPerceivedBrightness() >= 0.6f ? juce::Colours::black : juce::Colours::white;
}

// Keeps a message short: four names A, B, C and D become "A, B, C ...", while three are listed in
// full without the dots.
static juce::String describe (const juce::StringArray& names)
{
    constexpr int mostNames = 3;
    return names.joinIntoString (", ", 0, mostNames) + (names.size() > mostNames ? " ..." : "");
}

// A ShapeButton fills its path, so lens and handle are turned into the outline of a stroke. The
// circle around (10, 10) has radius 10 and meets the diagonal near (17.07, 17.07), where the
// handle starts.
static juce::Path makeMagnifier()
{
    juce::Path lens, magnifier;
    lens.addEllipse (0.0f, 0.0f, 20.0f, 20.0f);
    lens.startNewSubPath (17.0f, 17.0f);
    lens.lineTo (30.0f, 30.0f);
    juce::PathStrokeType (4.0f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded).createStrokedPath (magnifier, lens);
    return magnifier;
}

/** Drags the border between tags and list; shows only under the mouse. */
class PresetTable::Divider : public juce::Component
{
public:
    explicit Divider (PresetTable& owner) : table (owner)
    {
        setMouseCursor (juce::MouseCursor::UpDownResizeCursor);
        setRepaintsOnMouseActivity (true);
    }

private:
    void mouseDown (const juce::MouseEvent&) override    { yAtMouseDown = getY(); }

    void mouseDrag (const juce::MouseEvent& event) override
    {
        // The bar moves while it is dragged, but the distance counts from the mouse press. Adding
        // it to the present getY() would count the way already gone twice.
        const auto y = yAtMouseDown + event.getDistanceFromDragStartY();
        // With a height of 714, 600 remain above the details, so a bar at 150 gives 0.25. The max
        // keeps the divisor positive in a table lower than its details.
        table.setTagAreaProportion ((float) y / (float) std::max (1, table.getHeight() - detailsHeight));
    }

    void paint (juce::Graphics& g) override
    {
        if (isMouseOverOrDragging())
            g.fillAll (getContrast (findColour (juce::TreeView::backgroundColourId, true)).withAlpha (0.4f));
    }

    PresetTable& table;
    int yAtMouseDown = 0;
};

/** With the keyboard, the arrows go from column to column, and Return turns the order round. */
class PresetTable::Header : public juce::TableHeaderComponent
{
public:
    Header()
    {
        setWantsKeyboardFocus (true);
        setMouseClickGrabsKeyboardFocus (false);

        struct Column
        {
            int id, width;
            const char* title;
        };

        for (auto& column : { Column { PresetTableModel::icon, 26, "" }, { PresetTableModel::name, 160, "Name" }, { PresetTableModel::tags, 270, "Tags" },
                              { PresetTableModel::category, 104, "Category" }, { PresetTableModel::manufacturer, 118, "Author" } })
        {
            const auto isIcon = column.id == PresetTableModel::icon;
            addColumn (column.title, column.id, column.width, isIcon ? column.width : 30, isIcon ? column.width : -1,
                       isIcon ? visible | draggable | sortable : defaultFlags);
        }

        setStretchToFitActive (true);
        setSortColumnId (PresetTableModel::name, true);
    }

private:
    bool keyPressed (const juce::KeyPress& key) override
    {
        if (key.isKeyCode (juce::KeyPress::returnKey))
        {
            setSortColumnId (getSortColumnId(), ! isSortedForwards());
            return true;
        }

        const auto step = key.isKeyCode (juce::KeyPress::rightKey) ? 1 : key.isKeyCode (juce::KeyPress::leftKey) ? -1 : 0;
        auto index = getIndexOfColumnId (getSortColumnId(), true) + step;

        // The model sorts icons by name, so a stop there would show nothing new. With the icon
        // first and the name second, Left goes from 1 to 0 and on to -1, which the range check
        // below refuses.
        if (getColumnIdOfIndex (index, true) == PresetTableModel::icon)
            index += step;

        if (step != 0 && juce::isPositiveAndBelow (index, getNumColumns (true)))
            setSortColumnId (getColumnIdOfIndex (index, true), true);

        return step != 0;
    }

    void paintOverChildren (juce::Graphics& g) override
    {
        if (! hasKeyboardFocus (false))
            return;

        g.setColour (findColour (juce::TextButton::buttonOnColourId));
        g.drawRect (getLocalBounds(), 2);
    }

    void focusGained (FocusChangeType) override    { repaint(); }
    void focusLost (FocusChangeType) override    { repaint(); }
};

// The model's callbacks are set before the table starts to listen. Nobody reports the state at the
// start, so lookAndFeelChanged() and showRows() are called by hand at the end.
PresetTable::PresetTable (PresetLibrary& libraryToShow)
    : watch (libraryToShow, *this), library (libraryToShow), presets (library.getLibraryTree()), tagComponent (tagManager), divider (std::make_unique<Divider> (*this)),
      searchButton ("search", {}, {}, {})
{
    tagManager.addLibrary (library);
    tagComponent.setTagRemovalEnabled (false);
    model.addGroup (presets, false);

    list.setHeader (std::make_unique<Header>());
    list.setModel (&model);
    list.setRowHeight (22);
    list.setHeaderHeight (22);
    list.getViewport()->setScrollBarThickness (10);
    list.setMultipleSelectionEnabled (true);

    model.onSelection = [this] { showDetails(); };
    model.onNewRows = [this] { showRows(); };
    model.onChoice = [this] (const juce::File& file) { if (onChoice) onChoice (file); };

    searchBox.setIndents (6, 0);
    searchBox.setJustification (juce::Justification::centredLeft);
    searchBox.onReturnKey = [this] { goToList(); };
    searchBox.onTextChange = [this] { if (model.setSearchText (searchBox.getText())) showRows(); };

    searchButton.setShape (makeMagnifier(), false, true, false);
    searchButton.setWantsKeyboardFocus (false);
    searchButton.onClick = [this] { searchBox.grabKeyboardFocus(); };

    details.onAddition = [this] (auto& tag) { changeTag (tag, true); };
    details.onRemoval = [this] (auto& tag) { offerRemoval (tag); };

    // Later ones lie above earlier ones: the button must follow the search box, as resized() puts
    // it on top of the box's right end.
    for (auto* part : std::initializer_list<juce::Component*> { &tagComponent, divider.get(), &searchBox, &searchButton, &list, &details })
        addAndMakeVisible (part);

    presets.addListener (this);
    tagManager.addChangeListener (this);
    lookAndFeelChanged();
    showRows();
}

PresetTable::~PresetTable()
{
    tagManager.removeChangeListener (this);
    presets.removeListener (this);
    list.setModel (nullptr);
}

//==============================================================================
void PresetTable::setTagAreaProportion (float proportion)
{
    // Dragged almost to the top, or beyond it, the tag area closes. 0.03 becomes 0 and hides it;
    // 0.07 is kept, but resized() shows it as 0.1.
    constexpr float leastVisible = 0.05f;
    tagAreaProportion = proportion < leastVisible ? 0.0f : std::min (proportion, 1.0f);
    resized();
}

void PresetTable::resized()
{
    auto area = getLocalBounds();
    details.setBounds (area.removeFromBottom (detailsHeight));
    area.removeFromBottom (gap);
    tagComponent.setVisible (tagAreaProportion > 0.0f);

    if (tagComponent.isVisible())
        tagComponent.setBounds (area.removeFromTop ((int) (juce::jlimit (0.1f, 0.8f, tagAreaProportion) * (float) area.getHeight())));

    // The divider takes its strip even when the tag area is closed, so that the area can be pulled
    // open again.
    divider->setBounds (area.removeFromTop (gap));
    searchBox.setBounds (area.removeFromTop (searchHeight));
    searchButton.setBounds (searchBox.getBounds().removeFromRight (searchBox.getHeight()));
    searchButton.setBorderSize (juce::BorderSize<int> (searchBox.getHeight() / 3));
    list.setBounds (area.withTrimmedTop (gap));
}

void PresetTable::paint (juce::Graphics& g)
{
    g.fillAll (findColour (juce::TreeView::backgroundColourId));
    watch.componentIsPainted();
}

void PresetTable::paintOverChildren (juce::Graphics& g)
{
    // The list covers what paint() draws, so the text has to go over the children. showRows()
    // repaints the table, which makes the text come and go.
    if (model.getNumRows() > 0)
        return;

    g.setColour (findColour (juce::ListBox::textColourId));
    g.setFont (14.0f);
    g.drawText ("No Results Found", list.getBounds(), juce::Justification::centred);
}

void PresetTable::lookAndFeelChanged()
{
    const auto own = findColour (juce::TextEditor::backgroundColourId), field = own.isTransparent() ? juce::Colour (0xff333333) : own;
    searchBox.setColour (juce::TextEditor::backgroundColourId, field);
    details.setFieldColour (field);

    const auto colour = getContrast (field);
    searchBox.setTextToShowWhenEmpty ("Search", colour.withAlpha (0.3f));
    searchButton.setColours (colour.withAlpha (0.6f), colour.withAlpha (0.8f), colour.withAlpha (0.9f));
}

//==============================================================================
void PresetTable::changeListenerCallback (juce::ChangeBroadcaster*)
{
    if (model.setSelectedTags (tagManager.getSelectedTags()))
        showRows();
}

/** The library has changed, perhaps a thousand times since the last picture. */
void PresetTable::handleAsyncUpdate()
{
    // Unlike a new search, this leaves the kept presets in the list, so one that has just lost a
    // chosen tag stays in view.
    model.refilter();
    showRows();
}

/** Rows come and go and are sorted anew: the selection stays with its presets. */
void PresetTable::showRows()
{
    juce::SparseSet<int> rows;

    // The list knows rows by number only, so the numbers are looked up again for the new order. A
    // preset that is filtered out has row -1 and drops out of the selection.
    for (auto& preset : selected)
        if (const auto row = model.getRowOf (preset); row >= 0)
            rows.addRange ({ row, row + 1 });

    // updateContent() may drop selected rows that are past the new end and report it. Without the
    // flag, showDetails() would take that half-updated selection for the user's and overwrite the
    // presets to be selected again.
    isShowingRows = true;
    list.updateContent();
    list.resized(); // the columns make room for a scroll bar
    list.setSelectedRows (rows, juce::dontSendNotification);
    isShowingRows = false;

    showDetails();
    repaint();
}

void PresetTable::showDetails()
{
    if (isShowingRows)
        return;

    std::vector<juce::ValueTree> chosen;

    for (int i = 0; i < list.getNumSelectedRows(); ++i)
        if (const auto preset = model.getItemForRow (list.getSelectedRow (i)); preset.isValid())
            chosen.push_back (preset);

    // Typed tags are for those that were selected until now.
    if (chosen != selected)
        finishTyping();

    // Typed tags reach changeTag(), which works on the selected presets, so the old ones must stay
    // in place until finishTyping() is done.
    selected = std::move (chosen);
    details.setPresets (selected);
}

//==============================================================================
void PresetTable::goToList()
{
    if (list.getNumSelectedRows() == 0)
        list.selectRow (0);

    list.grabKeyboardFocus();
}

void PresetTable::changeTag (const juce::String& tag, bool isWanted)
{
    juce::StringArray unchanged;
    // Has to come before setTag(): a preset that no longer matches the filter would otherwise
    // vanish at the next update, and drop out of the selection with it.
    model.keep (selected);
    const auto failed = library.setTag (selected, tag, isWanted);

    for (auto& preset : selected)
    {
        if (std::find (failed.begin(), failed.end(), preset) != failed.end())
            unchanged.add (preset[PresetIdentifiers::name].toString());
        else if (onTagsChanged)
            onTagsChanged (juce::File (preset[PresetIdentifiers::path].toString()));
    }

    if (! unchanged.isEmpty())
        juce::AlertWindow::showMessageBoxAsync (juce::MessageBoxIconType::WarningIcon, describe (unchanged) + " can't be changed.",
                                                "Nothing was written there. Is the folder full or protected?", {}, this);
}

/** One pill stands for the tags of all that are selected. */
void PresetTable::offerRemoval (const juce::String& tag)
{
    const auto count = std::count_if (selected.begin(), selected.end(), [&] (auto& preset) { return PresetLibrary::getOwnTags (preset).contains (tag); });

    // Asks only when two or more would lose the tag. With five selected and one that has it, the
    // tag goes at once.
    if (count <= 1)
        return changeTag (tag, false);

    // The box answers later, when the table may be gone and the caller's string too: hence the
    // SafePointer and the copy of the tag. 0 means Cancel.
    const auto remove = [self = SafePointer (this), tag] (int answer)
    {
        if (self != nullptr && answer != 0)
            self->changeTag (tag, false);
    };

    juce::AlertWindow::showOkCancelBox (juce::MessageBoxIconType::QuestionIcon, TRANS ("Are you sure you want to remove this tag?"),
                                        juce::String (count) + " presets have it.", TRANS ("OK"), TRANS ("Cancel"), this,
                                        juce::ModalCallbackFunction::create (remove));
}

} // namespace fennik
