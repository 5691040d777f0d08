/*
 * Builds instruments in memory and checks how their tree of documents behaves: which parts its
 * children get, who owns them, how ids find them, what undo takes back and whom changes are
 * reported to. The Listener appends each call to a string, so one comparison covers both the order
 * and the content of the calls. Parts are compared in child order, which may differ from their
 * numerical order. Documents are held through BaseDocument::Ptr where they must outlive the
 * instrument they came from.
 */
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/SoundDocument.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

constexpr int sound = DocumentType::sound, instrument = DocumentType::instrument;
constexpr GlobalParameterId tempo = getParameterId (instrument, 0, InstrumentParameter::tempo);
constexpr GlobalParameterId soundSelect = getParameterId (instrument, 0, InstrumentParameter::soundSelect);

/** Writes down who calls it, and with what. */
class Listener : public BaseDocument::Listener
{
public:
    // Several listeners can share one log, which shows their order among each other. It is held by
    // reference and must outlive them.
    Listener (std::string listenerName, std::string& sharedLog) : name (std::move (listenerName)), log (sharedLog) {}

    void documentChanged (BaseDocument& document) override
    {
        log += name + std::to_string (document.getTypeIndex()) + "." + std::to_string (document.getPart()) + " ";
    }

    void valueChanged (BaseDocument& document, int type, int part, int index, float value) override
    {
        log += name + std::to_string (type) + "." + std::to_string (part) + "." + std::to_string (index) + " ";

        // Removes itself in the middle of a call, which must not make the sender skip the
        // listeners after it.
        if (leaves)
            document.removeListener (this);
    }

    bool leaves = false;

private:
    const std::string name;
    std::string& log;
};

// Gives the parts in child order, unsorted, so a new sound at the end of the list can still have a
// low part.
std::vector<int> getSoundParts (const BaseDocument& document)
{
    std::vector<int> parts;

    for (int i = 0; i < document.getNumChildren(); ++i)
        if (document.getChild (i)->getTypeIndex() == sound)
            parts.push_back (document.getChild (i)->getPart());

    return parts;
}

} // namespace

TEST (DocumentTree, ANewInstrumentHasItsSlotsBusesAndOneSound)
{
    FennikInstrumentDocument document;
    std::vector<std::pair<int, int>> children;

    for (int i = 0; i < document.getNumChildren(); ++i)
        children.emplace_back (document.getChild (i)->getTypeIndex(), document.getChild (i)->getPart());

    // Pairs of type and part: 0 stands for the automation slots, 4 for a bus and 5 for a sound.
    EXPECT_EQ (children, (std::vector<std::pair<int, int>> { { 0, 0 }, { 4, 0 }, { 4, 1 }, { 4, 2 }, { 4, 3 }, { 5, 0 } }));
    EXPECT_EQ (document.getName(), "Default Instrument");
    EXPECT_FALSE (document.getChild (0)->isIncludedInState());
}

TEST (DocumentTree, PartsFollowWhatIsAddedReplacedAndRemoved)
{
    using Parts = std::vector<int>;
    FennikInstrumentDocument document;
    document.createChild (sound, 7, false);
    document.createChild (sound, -1, false);
    EXPECT_EQ (getSoundParts (document), (Parts { 0, 1, 2 })) << "too high or negative means the last";

    // The new sound takes part 1 and moves the old 1 and 2 up to 2 and 3, but it stands last among
    // the children.
    document.createChild (sound, 1, true);
    EXPECT_EQ (getSoundParts (document), (Parts { 0, 2, 3, 1 }));

    // With false the gap remains: part 3 isn't moved down to 2.
    document.removeChild (sound, 2, false);
    EXPECT_EQ (getSoundParts (document), (Parts { 0, 3, 1 }));

    // With true the rest is numbered anew by place in the list, not by old part: 3 and 1 become 0
    // and 1.
    document.removeChild (sound, 0, true);
    EXPECT_EQ (getSoundParts (document), (Parts { 0, 1 }));

    // Both are made with part 5, which counts for nothing once they are placed: one takes over
    // part 1, the other is added as part 2 because there is no 9.
    const BaseDocument::Ptr second (new SoundDocument (&document, 5)), third (new SoundDocument (&document, 5));
    document.replaceChild (second, 1);
    document.replaceChild (third, 9);
    EXPECT_EQ (document.findChild (sound, 1), second.get());
    EXPECT_EQ (document.findChild (sound, 2), third.get());
    EXPECT_EQ (document.getNumChildrenOfType (sound), 3);
}

TEST (DocumentTree, ADocumentThatIsStillHeldOutlivesItsTree)
{
    std::string log;
    Listener listener ("", log);
    // Declared after the listener, so these documents are released before it, and outside the
    // block, so they outlive the instrument.
    BaseDocument::Ptr removed, replaced, orphan;

    {
        FennikInstrumentDocument document;
        removed = document.getChild (5);
        replaced = document.getChild (1);
        document.addListenerRecursively (&listener);

        removed->setStringValue (SoundParameter::name, "Strings");
        removed->setValue (SoundParameter::volume, 0.25f);
        document.removeChild (sound, 0, true);

        // Reading the state puts other documents in place of the children, including the bus held
        // in replaced, and empties the undo history.
        juce::MemoryBlock state;
        document.getStateInformation (state);
        EXPECT_TRUE (document.setStateInformation (state.getData(), state.getSize()));

        EXPECT_FALSE (document.getUndoManager()->canUndo()) << "of an instrument that is gone";
        orphan = document.findChild (sound, 0);
    }

    // The changes made above have filled the log. From here on it must stay empty, as these
    // documents have left the tree the listener was added to.
    log.clear();

    for (const auto& document : { removed, replaced, orphan })
    {
        EXPECT_EQ (document->getMasterDocument(), nullptr);
        // With no master document there is no undo manager to go through, but values must still be
        // stored.
        document->setValue (1, 0.5f);
        EXPECT_EQ (document->getValue (1), 0.5f);
    }

    EXPECT_EQ (removed->getStringValue (SoundParameter::name), "Strings");
    EXPECT_EQ (removed->getValue (SoundParameter::volume), 0.25f);
    EXPECT_EQ (log, "");
}

TEST (DocumentTree, AnswersForEveryParameterByItsId)
{
    FennikInstrumentDocument document;
    document.createChild (sound, -1, false);
    document.createChild (sound, -1, false);

    const auto volumeOf = [] (int part) { return getParameterId (sound, part, SoundParameter::volume); };
    const auto select = [&] (int part) { document.setPlainValue (soundSelect, (float) part); };

    for (int part = 0; part < 3; ++part)
        document.setValue (volumeOf (part), 0.1f * (float) part);

    select (1);
    EXPECT_EQ (document.getValue (volumeOf (selectedSoundPart)), 0.1f);

    // Only parts 0 to 2 exist, so part 2 answers with 0.1 * 2 = 0.2, and the selection itself
    // reads 2 afterwards.
    select (5);
    EXPECT_EQ (document.getValue (volumeOf (selectedSoundPart)), 0.2f) << "the last sound stands in for one that doesn't exist";
    EXPECT_EQ (document.getPlainValueAsInt (soundSelect), 2);

    document.setStringValue (getParameterId (sound, 2, SoundParameter::name), "Bells");
    EXPECT_EQ (document.findChild (sound, 2)->getStringValue (SoundParameter::name), "Bells");
    EXPECT_EQ (document.findDocument (DocumentType::bus, selectedBusPart), document.findChild (DocumentType::bus, 0));

    // Among these are rows beyond the end of their table, a fourth sound where there are three,
    // and a global parameter, which this tree doesn't hold. Writing to them must do nothing.
    for (GlobalParameterId unknown : { noParameter, -1, 0x50000fff, 0x10010fff, volumeOf (3), 0x70000000 })
    {
        document.setValue (unknown, 0.5f);
        document.setStringValue (unknown, "text");
        EXPECT_EQ (document.getValue (unknown), 0.0f) << unknown;
        EXPECT_EQ (document.getStringValue (unknown), "") << unknown;
        EXPECT_EQ (document.findDocumentForParameterId (unknown), nullptr) << unknown;
    }
}

TEST (DocumentTree, UndoTakesBackAGestureAndNothingThatTheEngineWrote)
{
    FennikInstrumentDocument document;
    auto& undo = *document.getUndoManager();
    // Ids below 40 are automation slots, so 3 is the fourth of them.
    constexpr GlobalParameterId slot = 3, name = getParameterId (instrument, 0, InstrumentParameter::name);

    document.setValue (tempo, 0.5f);
    document.setValue (tempo, 0.6f);
    EXPECT_EQ (undo.getNumActionsInCurrentTransaction(), 1) << "a drag is one change";

    undo.beginNewTransaction();
    document.setStringValue (name, "Strings");
    document.setStringValue (name, "Strings and Bells");
    document.setValue (tempo, 0.7f);
    // One action for the name and one for the tempo, as both texts were merged.
    EXPECT_EQ (undo.getNumActionsInCurrentTransaction(), 2);

    // Neither of these adds an action: a slot isn't undoable, and the other call goes round the
    // undo manager.
    document.setValue (slot, 0.9f);
    document.setValueNoUndo (InstrumentParameter::volume, 0.9f);
    EXPECT_EQ (undo.getNumActionsInCurrentTransaction(), 2);

    undo.undo();
    EXPECT_EQ (document.getName(), "Default Instrument");
    EXPECT_EQ (document.getValue (tempo), 0.6f);
    EXPECT_EQ (document.getValue (slot), 0.9f);

    // The merged action remembers the value before the first change, so this leads back to the
    // default tempo and not to 0.5.
    undo.undo();
    EXPECT_NEAR (document.getPlainValue (tempo), 120.0f, 0.001f);

    undo.redo();
    EXPECT_EQ (document.getValue (tempo), 0.6f);
}

TEST (DocumentTree, UndoPassesOverDocumentsThatAreGone)
{
    FennikInstrumentDocument document;
    document.createChild (sound, -1, false);
    document.findChild (sound, 1)->setValue (SoundParameter::volume, 0.1f);
    document.removeChild (sound, 1, true);

    // The change of volume is still in the history although its sound has left the tree. Undoing
    // it must neither fail nor bring the sound back.
    document.getUndoManager()->undo();
    EXPECT_EQ (document.getNumChildrenOfType (sound), 1);
}

TEST (DocumentTree, ListenersAreToldOfValuesAndDocumentsButNotOfTexts)
{
    FennikInstrumentDocument document;
    std::string log;
    Listener a ("a", log), b ("b", log), c ("c", log);

    // b is added twice but, as the log shows, is called once.
    for (auto* listener : { &a, &b, &b, &c })
        document.addListener (listener);

    b.leaves = true;
    document.setValue (tempo, 0.5f);
    // The same value again is still reported, now without b, which left during the first call. The
    // text after it reports nothing.
    document.setValue (tempo, 0.5f);
    document.setStringValue (soundSelect, "text");
    EXPECT_EQ (log, "c3.0.2637 b3.0.2637 a3.0.2637 c3.0.2637 a3.0.2637 ") << "the latest first";

    log.clear();
    document.removeListener (&a);
    document.removeListenerRecursively (&c);
    document.addListenerRecursively (&a);
    // Each document reports for itself, the instrument first and then its children in order. c is
    // silent because the recursive removal also took it off the instrument.
    document.sendDocumentChanged();
    EXPECT_EQ (log, "a3.0 a0.0 a4.0 a4.1 a4.2 a4.3 a5.0 ");
}
