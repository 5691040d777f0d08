#include "PresetTable.h"

#include "instrument/common/Identifiers.h"

namespace fennik
{

static constexpr int previewHeight = 80, searchHeight = 22, gap = 4;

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
        const auto y = yAtMouseDown + event.getDistanceFromDragStartY();
        table.setTagAreaProportion ((float) y / (float) std::max (1, table.getHeight() - previewHeight));
    }

    void paint (juce::Graphics& g) override
    {
        if (isMouseOverOrDragging())
            g.fillAll (juce::Colours::white.withAlpha (0.4f));
    }

    PresetTable& table;
    int yAtMouseDown = 0;
};

PresetTable::PresetTable (PresetLibrary& library)
    : watch (library, *this), presets (library.getLibraryTree()), tagManager (library), model (presets), tagArea (tagManager),
      divider (std::make_unique<Divider> (*this))
{
    struct Column
    {
        int id, width;
        const char* title;
    };

    auto& header = list.getHeader();

    for (auto& column : { Column { PresetTableModel::icon, 20, "" }, { PresetTableModel::name, 180, "Name" }, { PresetTableModel::tags, 180, "Tags" },
                          { PresetTableModel::category, 118, "Description" }, { PresetTableModel::manufacturer, 180, "Manufacturer" } })
    {
        const auto isIcon = column.id == PresetTableModel::icon;
        header.addColumn (column.title, column.id, column.width, isIcon ? 20 : 30, -1,
                          isIcon ? juce::TableHeaderComponent::visible | juce::TableHeaderComponent::sortable : juce::TableHeaderComponent::defaultFlags);
    }

    list.setModel (&model);
    list.setRowHeight (18);
    list.setHeaderHeight (18);
    list.getViewport()->setScrollBarThickness (10);
    list.setMultipleSelectionEnabled (true);

    model.onSelection = [this] { showPreview(); };
    model.onSort = [this] { showRows(); };
    model.onChoice = [this] (const juce::File& file) { if (onChoice) onChoice (file); };

    searchBox.setFont (13.0f);
    searchBox.onTextChange = [this] { if (model.setSearchText (searchBox.getText())) showRows(); };

    preview.setMultiLine (true);
    preview.setReadOnly (true);
    preview.setCaretVisible (false);
    preview.setFont (12.0f);
    preview.setScrollBarThickness (10);

    for (auto* part : std::initializer_list<juce::Component*> { &tagArea, divider.get(), &searchBox, &list, &preview })
        addAndMakeVisible (part);

    presets.addListener (this);
    tagManager.addChangeListener (this);
    lookAndFeelChanged();
    model.refilter();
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
    constexpr float leastVisible = 0.05f;
    tagAreaProportion = proportion < leastVisible ? 0.0f : std::min (proportion, 1.0f);
    resized();
}

void PresetTable::resized()
{
    auto area = getLocalBounds();
    preview.setBounds (area.removeFromBottom (previewHeight));
    tagArea.setVisible (tagAreaProportion > 0.0f);

    if (tagArea.isVisible())
        tagArea.setBounds (area.removeFromTop ((int) (juce::jlimit (0.1f, 0.8f, tagAreaProportion) * (float) area.getHeight())));

    divider->setBounds (area.removeFromTop (gap));
    searchBox.setBounds (area.removeFromTop (searchHeight));
    list.setBounds (area.withTrimmedTop (gap));
}

void PresetTable::paint (juce::Graphics& g)
{
    g.fillAll (findColour (juce::TreeView::backgroundColourId));
    watch.componentIsPainted();
}

void PresetTable::paintOverChildren (juce::Graphics& g)
{
    if (model.getNumRows() > 0)
        return;

    g.setColour (findColour (juce::ListBox::textColourId));
    g.setFont (14.0f);
    g.drawText ("No Results Found", list.getBounds(), juce::Justification::centred);
}

void PresetTable::lookAndFeelChanged()
{
    const auto isBright = findColour (juce::TextEditor::backgroundColourId).getPerceivedBrightness() >= 0.6f;
    searchBox.setTextToShowWhenEmpty ("Search", (isBright ? juce::Colours::black : juce::Colours::white).withAlpha (0.3f));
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
    model.refilter();
    showRows();
}

/** Rows come and go and are sorted anew: the selection stays with its presets. */
void PresetTable::showRows()
{
    juce::SparseSet<int> rows;

    for (auto& preset : selected)
        if (const auto row = model.getRowOf (preset); row >= 0)
            rows.addRange ({ row, row + 1 });

    isShowingRows = true;
    list.updateContent();
    list.setSelectedRows (rows, juce::dontSendNotification);
    isShowingRows = false;

    showPreview();
    repaint();
}

void PresetTable::showPreview()
{
    if (isShowingRows)
        return;

    selected.clear();

    for (int i = 0; i < list.getNumSelectedRows(); ++i)
        selected.push_back (model.getItemForRow (list.getSelectedRow (i)));

    const auto item = model.getItemForRow (list.getLastRowSelected());
    const auto text = item.isValid() ? item[PresetIdentifiers::name].toString() + "\r\n" + item[PresetIdentifiers::description].toString() + "\r\nTags:"
                                           + PresetTableModel::getTagText (item)
                                     : juce::String();
    preview.setText (text, false);
}

} // namespace fennik
