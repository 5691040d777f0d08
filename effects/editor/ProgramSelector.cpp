/*
 * Shows the current program's name and turns presses into program changes, while the processor
 * keeps the list and the current index. Stepping and opening the menu both reload the preset files
 * first, so that the indices they use belong to the fresh list. The menu answers later with a
 * number, which perform() takes for a command or, counted from firstProgram, for a program.
 * Changes to the processor's state come in through the listener and cause a repaint.
 */
#include "ProgramSelector.h"

#include "ProgramMenu.h"
#include "TextFont.h"
#include "platform/desktop/DesktopOpener.h"
#include "platform/desktop/DesktopTrash.h"

namespace corvane
{

ProgramSelector::ProgramSelector (CorvaneAudioProcessor& p)
    : processor (p), previousButton (IconButton::Style::plain, PluginLookAndFeelInstances::getInstance()->icons.previous),
      nextButton (IconButton::Style::plain, PluginLookAndFeelInstances::getInstance()->icons.next)
{
    previousButton.onClick = [this] { step (-1); };
    nextButton.onClick = [this] { step (1); };
    addAndMakeVisible (previousButton);
    addAndMakeVisible (nextButton);
    processor.parameters.state.addListener (this);
}

ProgramSelector::~ProgramSelector()
{
    processor.parameters.state.removeListener (this);
}

void ProgramSelector::resized()
{
    auto area = getLocalBounds().reduced (20, 0);
    previousButton.setBounds (area.removeFromLeft (15).withSizeKeepingCentre (15, 15));
    nextButton.setBounds (area.removeFromRight (15).withSizeKeepingCentre (15, 15));
}

void ProgramSelector::paint (juce::Graphics& g)
{
    const auto& state = processor.parameters.state;
    // With no current program the index is out of range, getChild() gives an invalid tree and the
    // name comes out empty.
    const auto name = processor.programs.getChild (processor.getCurrentProgramIndex())[ids::name].toString();
    const juce::String mark (state[ids::programDirty] ? " *" : "");

    g.setColour (findColour (PluginLookAndFeel::textColourId));
    g.setFont (getTextFont());

    // A name that is too long is cut short, but not its mark
    const auto space = getLocalBounds().reduced (37, 0);
    const auto markWidth = getTextFont().getStringWidth (mark), nameWidth = getTextFont().getStringWidth (name);
    // With 226 pixels of space, a name of 240 and a mark of 10, the area is 226 wide. The mark
    // takes its 10 first and the name is fitted into the other 216.
    auto area = space.withSizeKeepingCentre (juce::jmin (nameWidth + markWidth, space.getWidth()), getHeight());
    g.drawText (mark, area.removeFromRight (markWidth), juce::Justification::centredRight, false);
    g.drawFittedText (name, area, juce::Justification::centred, 1);
}

void ProgramSelector::valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier& property)
{
    if (property == ids::currentProgram || property == ids::programID || property == ids::programDirty)
        repaint();
}

/** Other instances save and delete presets, too. */
void ProgramSelector::updatePrograms()
{
    processor.reloadPresetFiles();
    repaint();
}

void ProgramSelector::step (int direction)
{
    updatePrograms();
    const auto current = processor.getCurrentProgramIndex(), count = processor.programs.getNumChildren();

    // Both ends wrap: from 0 of 5, a step back gives (0 - 1 + 5) % 5 = 4, where the remainder
    // would be -1 without adding count. With no current program, forward starts at the first and
    // back at the last.
    if (count > 0)
        processor.loadProgram (current < 0 ? (direction > 0 ? 0 : count - 1) : (current + direction + count) % count);
}

//==============================================================================
void ProgramSelector::mouseDown (const juce::MouseEvent&)
{
    updatePrograms();
    const auto isUsers = (bool) processor.programs.getChild (processor.getCurrentProgramIndex())[ids::userProgram];

    auto menu = createProgramMenu (processor, firstProgram);
    menu.addItem (save, "Save", isUsers);
    menu.addItem (saveAs, "Save as...");
    menu.addItem (remove, "Delete", isUsers);
    menu.addSeparator();
    menu.addItem (showFolder, "Show presets folder");
    menu.setLookAndFeel (&getLookAndFeel());

    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (this).withMinimumWidth (getWidth()),
                        [safeThis = SafePointer<ProgramSelector> (this)] (int command)
                        {
                            // The menu is still open when mouseDown() returns, so this component
                            // may be gone before a choice is made.
                            if (safeThis != nullptr)
                                safeThis->perform (command);
                        });
}

void ProgramSelector::perform (int command)
{
    switch (command)
    {
        // The menu gives 0 when it is dismissed without a choice.
        case 0:             break;
        case save:          showFailure (processor.overwriteProgram (processor.getCurrentProgramIndex())); break;
        case saveAs:        askForName(); break;
        case remove:        removeCurrentProgram(); break;
        case showFolder:    openFolder (processor.getUserPresetsFolder()); break;
        default:            processor.loadProgram (command - firstProgram); break;
    }
}

void ProgramSelector::askForName()
{
    nameBox = std::make_unique<MessageBox> ("New Preset", "Please enter the name for the preset", *this);
    nameBox->addTextField ("Preset Name");
    nameBox->addButton ("Create Preset", [this] { showFailure (processor.saveProgramAs (nameBox->getTypedText())); });
    nameBox->addButton ("Cancel");
    nameBox->open();
}

void ProgramSelector::removeCurrentProgram()
{
    const auto program = processor.programs.getChild (processor.getCurrentProgramIndex());
    const juce::File file (program[ids::path].toString());

    // The entry is dropped only after its file has reached the trash, so a failed move leaves the
    // program in the list.
    if (file.existsAsFile() && moveToTrash (file))
        processor.programs.removeChild (program, nullptr);

    repaint();
}

void ProgramSelector::showFailure (const juce::Result& result)
{
    if (result.wasOk())
        return;

    // This needs a box apart from nameBox, since it can run inside that one's button callback, and
    // replacing nameBox there would destroy it in mid-call.
    failureBox = std::make_unique<MessageBox> ("Not saved", result.getErrorMessage(), *this);
    failureBox->addButton ("OK");
    failureBox->open();
}

} // namespace corvane
