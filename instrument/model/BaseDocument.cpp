/*
 * Keeps a tree of documents, each with a type, a part number, normalised values, texts and
 * listeners. Setters go through the undo manager of the master document at the root; the resulting
 * action calls the NoUndo variants, which store the data. A document outside a master's tree, and
 * a transient parameter, are written directly. Writing to XML and reading from it both walk the
 * same tree, and reading uses the master to create the children.
 */
#include "instrument/model/BaseDocument.h"

#include "instrument/model/DocumentState.h"
#include "instrument/model/LibraryLocation.h"
#include "instrument/model/MasterDocument.h"
#include "instrument/model/XmlWriter.h"

#include <algorithm>

namespace fennik
{

namespace
{

constexpr int getSizeInUndoUnits (float) { return 32; }
constexpr int getSizeInUndoUnits (const juce::String&) { return 40; }

// Both go straight to the stored data. Through setValue or setStringValue, each undo would try to
// record a new step of its own.
void write (BaseDocument& document, int index, float value) { document.setValueNoUndo (index, value); }
void write (BaseDocument& document, int index, const juce::String& text) { document.setStringValueNoUndo (index, text); }

/** One step of the undo history. The document may be gone when its turn comes. */
template <typename Value>
class Change : public juce::UndoableAction
{
public:
    Change (BaseDocument* changed, int parameter, const Value& before, const Value& after)
        : document (changed), index (parameter), oldValue (before), newValue (after) {}

    bool perform() override { return writeIfPossible (newValue); }
    bool undo() override { return writeIfPossible (oldValue); }
    int getSizeInUnits() override { return getSizeInUndoUnits (newValue); }

    /** What a drag does to one parameter becomes one change. */
    juce::UndoableAction* createCoalescedAction (juce::UndoableAction* nextAction) override
    {
        // The cast fails for a change of the other value type, so a text and a number never merge,
        // even at the same index.
        const auto* next = dynamic_cast<Change*> (nextAction);

        if (next == nullptr || next->document != document || next->index != index)
            return nullptr;

        // Keeps the oldest and the newest value: 0.2 to 0.3 followed by 0.3 to 0.4 becomes 0.2 to
        // 0.4, and one undo leads back to 0.2.
        return new Change (document, index, oldValue, next->newValue);
    }

private:
    bool writeIfPossible (const Value& value)
    {
        // On a failed undo or redo, juce::UndoManager clears its history.
        if (document == nullptr)
            return false;

        write (*document, index, value);
        return true;
    }

    const juce::WeakReference<BaseDocument> document;
    const int index;
    const Value oldValue, newValue;
};

} // namespace

// Stores the parent but doesn't enter the document in the parent's list; createChild and addChild
// do that.
BaseDocument::BaseDocument (BaseDocument* parent, int type, int part)
    : typeIndex (type),
      partNumber (part),
      values ((size_t) AurikParameterManager::getDocumentType (type).numParameters),
      parentDocument (parent)
{
    BaseDocument::resetValues();
}

BaseDocument::~BaseDocument()
{
    // Others may still hold a child, so each one must lose its pointer to this parent before the
    // parent is gone.
    deleteAllChildren();
}

MasterDocument* BaseDocument::getMasterDocument()
{
    auto* root = this;

    while (root->parentDocument != nullptr)
        root = root->parentDocument;

    // Null when the root isn't a master, as in a tree that is still on its own. Such a tree has no
    // undo, and createChild makes nothing there.
    return dynamic_cast<MasterDocument*> (root);
}

juce::UndoManager* BaseDocument::getUndoManager()
{
    auto* master = getMasterDocument();
    return master != nullptr ? &master->undoManager : nullptr;
}

//==============================================================================
const ParameterDescriptor& BaseDocument::getDescriptor (int index)
{
    return AurikParameterManager::getDescriptor (typeIndex, index);
}

float BaseDocument::getDefaultValue (int index)
{
    return getDescriptor (index).getNormalisedDefault();
}

juce::String BaseDocument::getValueText (int index, float normalised)
{
    const auto& descriptor = getDescriptor (index);
    // A text parameter ignores the value passed in and returns its stored text.
    return descriptor.isString() ? getStringValue (index) : AurikParameterManager::getValueText (descriptor, normalised);
}

void BaseDocument::setValue (int index, float normalised)
{
    auto* undo = AurikParameterManager::isTransient (typeIndex, index) ? nullptr : getUndoManager();

    // perform takes over the new object and runs it at once, so the value is stored and the
    // listeners are told before this returns.
    if (undo != nullptr)
        undo->perform (new Change<float> (this, index, getValueNoUndo (index), normalised));
    else
        setValueNoUndo (index, normalised);
}

float BaseDocument::getValue (int index)
{
    return getValueNoUndo (index);
}

void BaseDocument::setStringValue (int index, const juce::String& text)
{
    auto* undo = AurikParameterManager::isTransient (typeIndex, index) ? nullptr : getUndoManager();

    if (undo != nullptr)
        undo->perform (new Change<juce::String> (this, index, getStringValueNoUndo (index), text));
    else
        setStringValueNoUndo (index, text);
}

juce::String BaseDocument::getStringValue (int index)
{
    return getStringValueNoUndo (index);
}

void BaseDocument::setPlainValue (int index, float plain)
{
    setValue (index, getDescriptor (index).toNormalisedValue (plain));
}

float BaseDocument::getPlainValue (int index)
{
    return getDescriptor (index).toPlainValue (getValue (index));
}

int BaseDocument::getPlainValueAsInt (int index)
{
    // Rounds to the nearest number, because the way through the normalised value can leave 2.9999
    // where 3 is meant, which a plain cast would turn into 2.
    return (int) std::lround (getPlainValue (index));
}

// The index must be that of a row of this type, as `values` has one entry for each row.
void BaseDocument::setValueNoUndo (int index, float normalised)
{
    values[(size_t) index] = normalised;
    sendValueChanged (index, normalised);
}

void BaseDocument::setStringValueNoUndo (int index, const juce::String& text)
{
    // An empty text has no entry, and getStringValueNoUndo returns an empty string for a missing
    // one. Unlike setValueNoUndo, this doesn't call the listeners.
    if (text.isEmpty())
        texts.erase (index);
    else
        texts[index] = text;
}

juce::String BaseDocument::getStringValueNoUndo (int index) const
{
    const auto text = texts.find (index);
    return text != texts.end() ? text->second : juce::String();
}

// Writes the values directly, without undo steps or calls to listeners. `row` advances along with
// `values`, which has as many entries as the type has rows, so an unknown type's null pointer is
// never read.
void BaseDocument::resetValues()
{
    const auto* row = AurikParameterManager::getDocumentType (typeIndex).rows;

    for (auto& value : values)
    {
        value = row->isString() ? 0.0f : row->getNormalisedDefault();
        ++row;
    }

    texts.clear();
}

//==============================================================================
int BaseDocument::getNumChildrenOfType (int type) const
{
    return (int) std::count_if (children.begin(), children.end(), [=] (auto& child) { return child->typeIndex == type; });
}

BaseDocument* BaseDocument::findChild (int type, int part) const
{
    for (auto& child : children)
        if (child->typeIndex == type && child->partNumber == part)
            return child.get();

    return nullptr;
}

// Searches this document first and then its children, depth first.
BaseDocument* BaseDocument::findDocument (int type, int part)
{
    if (type < 0 || part < 0)
        return nullptr;

    // The selection part stands for whichever instance is selected, so the master swaps it for the
    // real number before the comparison. Types without one have -1 here, which can't match, as
    // negative parts were turned away above.
    if (part == AurikParameterManager::getDocumentType (type).selectionPart)
        if (auto* master = getMasterDocument())
            part = master->getSelectedPart (type);

    if (type == typeIndex && part == partNumber)
        return this;

    for (auto& child : children)
        if (auto* document = child->findDocument (type, part))
            return document;

    return nullptr;
}

void BaseDocument::addChild (Ptr child)
{
    // Counted before the child joins the list: with three of its type present, the new one gets
    // number 3.
    child->partNumber = getNumChildrenOfType (child->typeIndex);
    child->parentDocument = this;
    children.push_back (std::move (child));
}

BaseDocument* BaseDocument::createChild (int type, int part, bool shiftOthers)
{
    const auto count = getNumChildrenOfType (type);

    // A negative part, or one beyond the end, means the next free number.
    if (part < 0 || part > count)
        part = count;

    auto* master = getMasterDocument();
    auto child = master != nullptr ? master->createChildDocument (this, type, part) : nullptr;

    if (child == nullptr)
        return nullptr;

    // Done while the new child is still outside the list, or it would move along. With parts 0, 1
    // and 2 and a new part 1, the old 1 and 2 become 2 and 3.
    if (shiftOthers)
        for (auto& other : children)
            if (other->typeIndex == type && other->partNumber >= part)
                ++other->partNumber;

    children.push_back (child);
    return child.get();
}

void BaseDocument::replaceChild (Ptr child, int part)
{
    for (auto& existing : children)
    {
        if (existing->typeIndex == child->typeIndex && existing->partNumber == part)
        {
            // Must come before the assignment, which gives up this list's hold on the old document
            // and may delete it.
            existing->leaveTree();
            existing = child;
            child->partNumber = part;
            child->parentDocument = this;
            return;
        }
    }

    // With nothing to replace, the child gets the next free number and not `part`: asked for part
    // 5 among two, it becomes part 2.
    addChild (child);
}

void BaseDocument::removeChild (int type, int part, bool renumber)
{
    const auto child = std::find_if (children.begin(), children.end(), [=] (auto& candidate)
                                     { return candidate->typeIndex == type && candidate->partNumber == part; });

    if (child == children.end())
        return;

    (*child)->leaveTree();
    children.erase (child);

    if (renumber)
        renumberParts (type);
}

void BaseDocument::renumberParts (int type)
{
    int part = 0;

    for (auto& child : children)
        if (child->typeIndex == type)
            child->partNumber = part++;
}

void BaseDocument::deleteAllChildren()
{
    for (auto& child : children)
        child->leaveTree();

    children.clear();
}

/** Somebody may still hold the document. */
void BaseDocument::leaveTree()
{
    // The whole branch comes apart, each document losing its children, parent and listeners. One
    // that is still held can be used on its own, but its changes are no longer recorded for undo.
    deleteAllChildren();
    parentDocument = nullptr;

    const juce::ScopedLock lock (listenerLock);
    listeners.clear();
}

//==============================================================================
void BaseDocument::addListener (Listener* listener)
{
    const juce::ScopedLock lock (listenerLock);
    listeners.addIfNotAlreadyThere (listener);
}

void BaseDocument::removeListener (Listener* listener)
{
    const juce::ScopedLock lock (listenerLock);
    listeners.removeFirstMatchingValue (listener);
}

// Reaches the children that are there now. addChild and replaceChild don't pass listeners on to a
// child that comes later.
void BaseDocument::addListenerRecursively (Listener* listener)
{
    addListener (listener);

    for (auto& child : children)
        child->addListenerRecursively (listener);
}

void BaseDocument::removeListenerRecursively (Listener* listener)
{
    removeListener (listener);

    for (auto& child : children)
        child->removeListenerRecursively (listener);
}

// The lock covers each read of the list but not the call, so a listener can take its time without
// blocking another thread that adds or removes one. The loop runs backwards, so a listener that
// removes itself shifts only those already called, and juce::Array returns null for an index past
// the end.
template <typename Notification>
void BaseDocument::notifyListeners (Notification&& notify)
{
    const auto withLock = [this] (auto&& read)
    {
        const juce::ScopedLock lock (listenerLock);
        return read();
    };

    // A listener may remove others, or itself, so that there may be none left at an index.
    for (int i = withLock ([this] { return listeners.size(); }); --i >= 0;)
        if (auto* listener = withLock ([=] { return listeners[i]; }))
            notify (*listener);
}

void BaseDocument::sendValueChanged (int index, float normalised)
{
    notifyListeners ([=] (Listener& listener) { listener.valueChanged (*this, typeIndex, partNumber, index, normalised); });
}

void BaseDocument::sendDocumentChanged()
{
    notifyListeners ([this] (Listener& listener) { listener.documentChanged (*this); });

    for (auto& child : children)
        child->sendDocumentChanged();
}

//==============================================================================
void BaseDocument::writeToStream (juce::OutputStream& stream) const
{
    XmlWriter xml (stream);
    writeState (xml);
}

void BaseDocument::getStateInformation (juce::MemoryBlock& destination) const
{
    if (includedInState)
    {
        // True appends to what the block already holds. The block has its final size once the
        // stream is destroyed at the end of this scope.
        juce::MemoryOutputStream stream (destination, true);
        writeToStream (stream);
    }
}

void BaseDocument::writeState (XmlWriter& xml) const
{
    const auto& type = AurikParameterManager::getDocumentType (typeIndex);

    xml.open (type.name);
    xml.addAttribute ("part", partNumber);
    writeProperties (xml);
    xml.open ("params");

    for (int i = 0; i < type.numPersistent; ++i)
    {
        const auto& row = type.rows[i];

        // readParameter passes over the same rows when it guesses the next one, so the two must
        // agree.
        if (row.isInternal())
            continue;

        xml.open ("param");
        xml.addAttribute ("hash", row.hash);

        // The first row carries the format number, whatever is stored in `values`.
        if (i == 0)
            xml.addAttribute ("value", getFormatToWrite());
        else if (row.isString())
            xml.addAttribute ("value", row.displayKind == DisplayKind::path ? makeLibraryPath (getStringValueNoUndo (i)) : getStringValueNoUndo (i));
        else
            xml.addAttribute ("value", (double) row.toPlainValue (values[(size_t) i]));

        xml.close();
    }

    xml.close();

    // A child that is left out takes its whole branch with it.
    for (auto& child : children)
        if (child->includedInState)
            child->writeState (xml);

    xml.close();
}

bool BaseDocument::readFromStream (juce::InputStream& stream)
{
    return read (DocumentState (stream));
}

bool BaseDocument::setStateInformation (const void* data, size_t size)
{
    return read (DocumentState (data, size));
}

bool BaseDocument::read (const DocumentState& state)
{
    // Checked before anything is deleted, so data of another type leaves the document as it was.
    if (state.getType() != typeIndex)
        return false;

    deleteAllChildren();
    resetValues();

    auto xml = state.getReader();
    // Values are read without calls to valueChanged; sendDocumentChanged is there to announce the
    // new state as a whole.
    readState (xml);
    return true;
}

void BaseDocument::readState (XmlReader& xml)
{
    while (xml.next() == XmlReader::Event::start)
    {
        if (xml.getName() == "params")
        {
            // skipElement runs after each parameter and leaves its element, so that next() finds
            // the following one or the end of the list. `next` carries the guess from one
            // parameter to the other.
            for (int next = 0; xml.next() == XmlReader::Event::start; xml.skipElement())
                next = readParameter (xml, next);
        }
        else if (auto* child = createChild (AurikParameterManager::findDocumentType (xml.getName()), -1, false))
        {
            child->readState (xml);
        }
        else
        {
            xml.skipElement();
        }
    }
}

/** Returns the index that the following one probably has: our files list the parameters in their order. */
int BaseDocument::readParameter (const XmlReader& xml, int likelyIndex)
{
    const auto& type = AurikParameterManager::getDocumentType (typeIndex);
    const auto hash = xml.getInt ("hash");

    while (likelyIndex < type.numPersistent && type.rows[likelyIndex].isInternal())
        ++likelyIndex;

    // In a file written in the order of the rows, the guess is right and saves the search: after
    // row 4, row 5 is tried first. Any other order still works through the search by hash.
    const auto isNext = likelyIndex < type.numPersistent && type.rows[likelyIndex].hash == hash;
    const auto index = isNext ? likelyIndex : AurikParameterManager::findParameterIndexByHash (typeIndex, hash);

    // The parameter is passed over and the guess stays, as the next one may still be the row
    // expected here.
    if (index >= type.numPersistent) // also when there is none
        return likelyIndex;

    // Files hold plain values, which become normalised here. Without a readable number the row's
    // default is taken, itself a plain value, and not 0.
    const auto& row = type.rows[index];

    if (row.isString())
        setStringValueNoUndo (index, row.displayKind == DisplayKind::path ? makeFullPath (xml.getText ("value")) : xml.getText ("value"));
    else
        values[(size_t) index] = row.toNormalisedValue (xml.getFloat ("value").value_or (row.defaultValue));

    return index + 1;
}

bool BaseDocument::convertFromOlderVersion (juce::String&)
{
    return false;
}

} // namespace fennik
