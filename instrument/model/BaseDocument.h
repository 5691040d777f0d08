#pragma once

#include "instrument/model/AurikParameterManager.h"

#include <juce_data_structures/juce_data_structures.h>

#include <map>
#include <vector>

namespace corvane
{
class XmlReader;
}

namespace fennik
{

using corvane::XmlReader;

class DocumentState;
class MasterDocument;
class XmlWriter;

/** The values and texts of one instance of a document type, and the documents below it.

    Values are normalised, as a rule from 0 to 1; what they mean is in their descriptors. Nothing here is for the audio
    thread, and one thread at a time uses a tree.

    Documents are counted: the tree holds its children, the controller its roots, and whoever needs a document for longer
    than that holds a Ptr. The engine's layers do so until the next instrument has taken over, and let go of it away from
    the audio thread. A document that has left its tree keeps its values, but has no parent and tells nobody of changes.
*/
class BaseDocument : public juce::ReferenceCountedObject
{
public:
    using Ptr = juce::ReferenceCountedObjectPtr<BaseDocument>;

    /** Called on the thread that writes. Texts change silently; who sets one says so. */
    class Listener
    {
    public:
        virtual ~Listener() = default;

        /** The document was replaced, read anew or given other children. */
        virtual void documentChanged (BaseDocument&) {}
        virtual void valueChanged (BaseDocument&, int type, int part, int index, float normalised) {}
    };

    BaseDocument (BaseDocument* parent, int type, int part);
    ~BaseDocument() override;

    int getTypeIndex() const noexcept { return typeIndex; }
    int getPart() const noexcept { return partNumber; }

    /** The root of the tree; null in a document that has left it. */
    MasterDocument* getMasterDocument();

    /** The master's undo manager; null in a document that has left its tree. */
    juce::UndoManager* getUndoManager();

    /** Whether files and the host's state hold this document. */
    bool isIncludedInState() const noexcept { return includedInState; }
    void setIncludedInState (bool shouldBeIncluded) noexcept { includedInState = shouldBeIncluded; }

    //==============================================================================
    int getNumParameters() const noexcept { return (int) values.size(); }
    GlobalParameterId getParameterId (int index) const noexcept { return fennik::getParameterId (typeIndex, partNumber, index); }

    /** These take the index of a parameter of this document. A MasterDocument takes a GlobalParameterId instead, and
        answers for its whole tree.
    */
    virtual const ParameterDescriptor& getDescriptor (int index);
    virtual float getDefaultValue (int index);
    virtual juce::String getValueText (int index, float normalised);

    /** Can be undone, unless the parameter lives only while the instrument runs. */
    virtual void setValue (int index, float normalised);
    virtual float getValue (int index);
    virtual void setStringValue (int index, const juce::String& text);
    virtual juce::String getStringValue (int index);

    void setPlainValue (int index, float plain);
    float getPlainValue (int index);
    int getPlainValueAsInt (int index);

    /** These always take an index of this document, also in a MasterDocument. Values that the engine reports go this way,
        so that they don't fill the undo history.
    */
    void setValueNoUndo (int index, float normalised);
    float getValueNoUndo (int index) const { return values[(size_t) index]; }
    void setStringValueNoUndo (int index, const juce::String& text);
    juce::String getStringValueNoUndo (int index) const;

    //==============================================================================
    int getNumChildren() const noexcept { return (int) children.size(); }
    BaseDocument* getChild (int position) const { return children[(size_t) position].get(); }
    int getNumChildrenOfType (int type) const;
    BaseDocument* findChild (int type, int part) const;

    /** The document of this type and part here or below. The type's selection part finds the selected one. */
    BaseDocument* findDocument (int type, int part);

    /** Appends the document as the last instance of its type. */
    void addChild (Ptr child);

    /** Makes a document and appends it. With `shiftOthers` the instances from this part on move up by one; a part that is
        negative or too high means the last. Null when the tree has no such documents.
    */
    BaseDocument* createChild (int type, int part, bool shiftOthers);

    /** Puts the document in place of the one of its type with this part; without one it is appended. */
    void replaceChild (Ptr child, int part);
    void removeChild (int type, int part, bool renumber);

    //==============================================================================
    void addListener (Listener*);
    void removeListener (Listener*);
    void addListenerRecursively (Listener*);
    void removeListenerRecursively (Listener*);

    void sendValueChanged (int index, float normalised);

    /** Tells the listeners of this document and of all below it. For callers that read or changed a tree. */
    void sendDocumentChanged();

    //==============================================================================
    /** The one form in which files and the host keep a document with all below it. */
    void writeToStream (juce::OutputStream&) const;

    /** Appends the same text; nothing for a document that isn't included in the state. */
    void getStateInformation (juce::MemoryBlock& destination) const;

    /** Reads a document of this type in place of what was here. What the text doesn't mention gets its default. Listeners
        are not told. False, and nothing has changed, when this is no whole document of this type.
    */
    bool readFromStream (juce::InputStream&);
    bool setStateInformation (const void* data, size_t size);
    bool read (const DocumentState&);

    /** Brings what an older version wrote up to date, and reports the changes, a line for each. */
    virtual bool convertFromOlderVersion (juce::String& report);

protected:
    /** All values and texts as in a new document. */
    virtual void resetValues();

    /** Reads into a document that is new or reset, from the start of its element to the end. */
    virtual void readState (XmlReader&);

    /** The version that the first row of every stored table has. */
    virtual int getFormatToWrite() const { return AurikParameterManager::formatVersion; }

    /** What the element carries beside the parameters, for those who read no further. */
    virtual void writeProperties (XmlWriter&) const {}

private:
    void writeState (XmlWriter&) const;
    int readParameter (const XmlReader&, int likelyIndex);
    void renumberParts (int type);
    void deleteAllChildren();
    void leaveTree();

    template <typename Notification>
    void notifyListeners (Notification&&);

    const int typeIndex;
    int partNumber;
    bool includedInState = true;
    std::vector<float> values;
    std::map<int, juce::String> texts; ///< only those that aren't empty
    BaseDocument* parentDocument;
    std::vector<Ptr> children;
    juce::Array<Listener*> listeners;
    juce::CriticalSection listenerLock;

    JUCE_DECLARE_WEAK_REFERENCEABLE (BaseDocument)
    JUCE_DECLARE_NON_COPYABLE (BaseDocument)
};

} // namespace fennik
