/*
 * Turns the values of parameters into the text that the user sees, and typed text back into
 * values. getShownNumber() holds the formula from value to number; getValueText() formats its
 * result, while reading a number back searches the same function for the value that shows it, so
 * that such a formula needs no inverse. Choices, notes, pans, fades, slopes and note lengths are
 * read by rules of their own, which have to match the way they are written. canRead() tells text
 * with a meaning from text that would merely fall back to some value.
 */
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/ChoiceLists.h"
#include "instrument/model/TempoDivisions.h"

#include "instrument/common/TextFunctions.h"
#include "instrument/common/ValueMeanings.h"

#include <juce_core/juce_core.h>

#include <charconv>
#include <cmath>
#include <limits>

namespace fennik
{

namespace
{

/** A number as the user sees it, and how much of it. */
struct ShownNumber
{
    double value;
    int digits;        ///< after the point, or in all
    bool digitsInAll;
};

// fixed() keeps the number of decimals, rounded() the number of digits in all, which makes small
// and large values equally precise.
ShownNumber fixed (double value, int decimals) { return { value, decimals, false }; }
ShownNumber rounded (double value, int digits) { return { value, digits, true }; }

/** In Hz, for notes of 100 cents that may have fractions. */
double getFrequency (double note) { return 440.0 * std::exp2 ((note - 69.0) / 12.0); }

// A gain of 0 gives minus infinity, which write() shows as "-oo".
double getDecibels (double gain) { return 20.0 * std::log10 (gain); }

/** The number behind a value, for the kinds that show one. It never falls while the value rises: typed numbers rely on it. */
ShownNumber getShownNumber (const ParameterDescriptor& row, float normalised)
{
    // toPlainValue() limits its argument, but `v` is used as it comes, so callers have to stay
    // within 0 to 1.
    const double v = normalised, plain = row.toPlainValue (normalised);

    switch (row.displayKind)
    {
        case DisplayKind::integer:             return fixed (plain, 0);
        // Counted from 0 inside and from 1 on the display.
        case DisplayKind::ordinal:
        case DisplayKind::selectedSound:
        case DisplayKind::selectedTable:
        case DisplayKind::selectedZone:        return fixed (plain + 1.0, 0);
        case DisplayKind::number:              return rounded (plain, 3);
        case DisplayKind::oneDecimal:          return fixed (plain, 1);
        case DisplayKind::twoDecimals:         return fixed (plain, 2);
        case DisplayKind::fourDecimals:        return fixed (plain, 4);
        case DisplayKind::percent:             return rounded (100.0 * plain, 3);
        case DisplayKind::wholePercent:        return fixed (100.0 * plain, 0);
        case DisplayKind::finePercent:         return fixed (100.0 * plain, 1);
        // The middle of the range is 0: a plain value of 0.75 shows as 200 * 0.75 - 100 = 50.
        case DisplayKind::bipolarPercent:      return rounded (200.0 * plain - 100.0, 3);
        case DisplayKind::wholeBipolarPercent: return fixed (200.0 * plain - 100.0, 0);
        case DisplayKind::startPhase:
        case DisplayKind::degrees:             return fixed (360.0 * plain, 1);
        case DisplayKind::milliseconds:        return rounded (1000.0 * plain, 3);
        case DisplayKind::squareMilliseconds:  return rounded (1000.0 * toDelaySeconds (v), 3);
        case DisplayKind::ratio:               return rounded (toCompressionRatio (v), 3);

        case DisplayKind::octaves:             return fixed (toOctaves (plain), 0);
        case DisplayKind::semitones:           return fixed (toSemitones (plain), 0);
        case DisplayKind::cents:               return rounded (100.0 * plain, 4);
        case DisplayKind::pitch:               return rounded (getFrequency (toNote (v)), 4);
        case DisplayKind::pitchShift:          return rounded (pitchRange * v, 3);
        case DisplayKind::cutoff:              return rounded (getFrequency (toCutoffNote (v)), 4);
        case DisplayKind::quality:             return rounded (toQuality (v), 4);

        case DisplayKind::level:               return rounded (getDecibels (levelToGain (plain)), 3);
        case DisplayKind::syncFrequency:       return fixed (toSyncSemitones (v), 2);
        case DisplayKind::lfoRate:             return rounded (toLfoRate (v), 3);
        case DisplayKind::lfoDelay:            return rounded (1000.0 * longestLfoDelay * fourthPower (v), 3);
        case DisplayKind::envelopeTime:        return rounded (1000.0 * longestEnvelopeStage * fourthPower (v), 3);
        case DisplayKind::glideTime:           return rounded (1000.0 * longestGlide * fourthPower (v), 3);
        // 0 and 1 both show as 1, which is why readNormalised() takes the typed number directly
        // for this kind.
        case DisplayKind::arpNotes:            return fixed (std::max (1.0, plain), 0);
        case DisplayKind::arpLength:           return fixed (100.0 * toArpNoteLength (v), 0);

        case DisplayKind::modulationDepth:     return rounded (100.0 * toModulationDepth (plain), 3);
        case DisplayKind::pitchDepth:          return rounded (deepestPitchModulation * toModulationDepth (plain), 3);

        case DisplayKind::eqGain:              return rounded (20.0 * plain, 3);
        case DisplayKind::modulationSpeed:     return rounded (toEffectRate (v), 4);
        case DisplayKind::chorusDelay:         return rounded (1000.0 * toChorusDelaySeconds (v), 3);
        // The range covers 128 notes: 0.5 is note 64, or 440 * 2^(-5/12), about 329.6 Hz.
        case DisplayKind::phaserFrequency:     return rounded (getFrequency (128.0 * v), 4);
        case DisplayKind::phaserSpeed:         return rounded (0.5 * toEffectRate (v), 4);
        case DisplayKind::linearGain:          return rounded (getDecibels (v), 3);
        case DisplayKind::compressorGain:      return rounded (toCompressorDecibels (v), 3);
        case DisplayKind::threshold:           return rounded (toThresholdDecibels (v), 3);
        case DisplayKind::softKnee:            return rounded (toKneeDecibels (v), 3);
        case DisplayKind::attack:              return rounded (toAttackMilliseconds (v), 3);
        case DisplayKind::release:             return rounded (toReleaseMilliseconds (v), 3);
        case DisplayKind::reverbSize:          return rounded (99.0 * v + 1.0, 3);
        case DisplayKind::reverbDecay:         return rounded (toReverbSeconds (v), 3);
        // Without a kind of its own a stepped value shows as an integer, a continuous one as a
        // percentage: 0.5 gives 50.0.
        default:                               return row.isStepped() ? fixed (plain, 0) : fixed (100.0 * plain, 1);
    }
}

/** In every locale with a point. */
std::string write (const ShownNumber& number)
{
    // The formatting below is for finite numbers. This is the silent end of the decibel kinds.
    if (std::isinf (number.value))
        return "-oo";

    std::string text;

    if (number.digitsInAll)
    {
        text = formatSignificantDigits (number.digits, number.value);
    }
    else
    {
        char buffer[64];
        const auto form = std::chars_format::fixed;
        text.assign (buffer, std::to_chars (buffer, std::end (buffer), number.value, form, number.digits).ptr);
    }

    // Small negative numbers can round to zero and keep their sign: -0.04 with one decimal is
    // "-0.0" and becomes "0.0". A sign with any digit other than 0 behind it stays.
    const auto isMinusZero = text[0] == '-' && text.find_first_of ("123456789") == text.npos;
    return isMinusZero ? text.substr (1) : text;
}

std::string writeWithUnit (double value, const std::string& unit) { return write (rounded (value, 3)) + ' ' + unit; }

std::string writeFrequency (double hertz)
{
    // The unit follows the size, so that the three digits stay useful: 0.25 Hz is written as "250
    // mHz".
    return hertz < 1.0 ? writeWithUnit (1000.0 * hertz, "mHz")
         : hertz < 1000.0 ? writeWithUnit (hertz, "Hz")
                          : writeWithUnit (0.001 * hertz, "kHz");
}

// The direction stands right before the unit, as in "250 <ms". getNumberInUnit() drops it again
// when such a text is typed.
std::string writeTime (double milliseconds, const char* direction = "")
{
    return milliseconds < 1000.0 ? writeWithUnit (milliseconds, direction + std::string ("ms"))
                                 : writeWithUnit (0.001 * milliseconds, direction + std::string ("s"));
}

// Below 1 ms it goes on in microseconds: 0.5 ms is "500 us".
std::string writeShortTime (double milliseconds)
{
    return milliseconds < 1.0 ? writeWithUnit (1000.0 * milliseconds, "us") : writeTime (milliseconds);
}

/** Fading in has positive values and falls towards the other end, fading out negative ones. */
std::string writeFade (double plain)
{
    if (plain == 0.0)
        return "0";

    // For fading out, -1 is the shortest and the length grows towards 0: -0.25 has the length
    // 0.75, whose fourth power is about 0.316 of the longest delay. readFade() undoes this.
    const auto length = plain > 0.0 ? plain : 1.0 + plain;
    return writeTime (1000.0 * longestLfoDelay * fourthPower (length), plain > 0.0 ? "<" : ">");
}

std::string writeSlope (double normalised)
{
    const auto percent = 200.0 * normalised - 100.0;

    // The band of less than one percent around the middle counts as straight, so it needn't be hit
    // exactly.
    if (std::abs (percent) < 1.0)
        return "Linear";

    const auto digits = write (fixed (std::abs (percent), 0));
    // The number is padded to three places, which keeps the text equally long from 1 to 100
    // percent.
    return (percent < 0.0 ? "Exp " : "Inv ") + std::string (3 - digits.size(), ' ') + digits + " %";
}

std::string writePan (double plain)
{
    const auto percent = 200.0 * plain - 100.0, distance = std::abs (percent);

    // 0.5 is the centre, with a band of one percent to each side.
    if (distance < 1.0)
        return "Ctr";

    // The outermost percent on each side is just the letter: 0.25 gives "L50" and 1 gives "R".
    // readPan() takes a lone letter for 100 percent accordingly.
    return (percent < 0.0 ? "L" : "R") + (distance > 99.0 ? "" : write (fixed (distance, 0)));
}

std::string getChoice (DisplayKind kind, float position)
{
    const auto choices = getChoices (kind);
    // A position behind the end of the list gives an empty text instead of reading past the names.
    return position < (float) choices.count ? choices.names[(int) position] : "";
}

//==============================================================================
/** What a user has typed: a number with something before or behind it, or a word. */
struct TypedText
{
    // "-3,5 dB" has no prefix, the number -3.5 and the suffix "dB"; "C#3" has the prefix "C#" and
    // the number 3. A word without any of the numeric characters is prefix and suffix at once, and
    // its number is 0, so `hasNumber` is needed to tell it from a typed 0.
    explicit TypedText (const std::string& typed) : text (juce::String::fromUTF8 (typed.c_str()).trim())
    {
        const juce::String numeric ("0123456789+-.,");
        prefix = text.initialSectionNotContaining (numeric).trim();
        suffix = text.substring (text.lastIndexOfAnyOf (numeric) + 1).trim();
        hasNumber = text.containsAnyOf ("0123456789");
        number = text.retainCharacters (numeric).replaceCharacter (',', '.').getDoubleValue();
    }

    bool begins (const char* word) const { return prefix.startsWithIgnoreCase (word); }

    juce::String text, prefix, suffix;
    bool hasNumber;
    double number;
};

/** Seconds and Hertz are 1; 0 is a unit that has no relatives. */
double getUnitSize (const juce::String& unit)
{
    static constexpr std::pair<const char*, double> sizes[] { { "us", 1e-6 }, { "ms", 1e-3 }, { "s", 1.0 }, { "mHz", 1e-3 },
                                                              { "Hz", 1.0 },  { "kHz", 1e3 }, { "m", 1e-3 } };
    // Upper and lower case are the same here, and a lone "m" has the size of "ms".
    for (const auto& [name, size] : sizes)
        if (unit.equalsIgnoreCase (name))
            return size;

    return 0.0;
}

/** The unit of getShownNumber(). */
const char* getShownUnit (const ParameterDescriptor& row)
{
    switch (row.displayKind)
    {
        case DisplayKind::lfoRate:
            return "Hz";
        case DisplayKind::lfoDelay:
        case DisplayKind::lfoFade:
        case DisplayKind::envelopeTime:
        case DisplayKind::glideTime:
        case DisplayKind::milliseconds:
        case DisplayKind::squareMilliseconds:
            return "ms";
        default:
            return row.unit;
    }
}

/** The typed number in the unit that the parameter shows, whichever one was typed. A "k" alone stands for thousands of the shown one. */
double getNumberInUnit (const TypedText& typed, const char* unit)
{
    // Keeps the letters that known units are made of, so "<ms" becomes "ms". Letters of other
    // units can remain too: "cents" leaves "s".
    const auto typedUnit = typed.suffix.retainCharacters ("uUmMsSkKhHzZ");

    if (typedUnit.equalsIgnoreCase ("k"))
        return 1000.0 * typed.number;

    // Converts only if both units are known, or else the "s" left of "cents" would count as
    // seconds. "0.5 s" for a parameter in ms is 0.5 * 1 / 0.001 = 500.
    const auto typedSize = getUnitSize (typedUnit), shownSize = getUnitSize (unit);
    return typedSize > 0.0 && shownSize > 0.0 ? typed.number * typedSize / shownSize : typed.number;
}

/** The position of the name that is typed or, failing that, of the first that contains it; else the number. */
double findChoice (ChoiceList choices, const TypedText& typed)
{
    const auto first = std::begin (choices), last = std::end (choices);

    // The whole name is tried on the full list first. Otherwise a short name could not be chosen
    // when an earlier, longer one contains it.
    auto found = std::find_if (first, last, [&] (auto* name) { return typed.text.equalsIgnoreCase (name); });
    if (found == last)
        found = std::find_if (first, last, [&] (auto* name) { return juce::String (name).containsIgnoreCase (typed.text); });

    return found == last ? typed.number : (double) std::distance (first, found);
}

/** A length of notes as the tables write it, but without blanks: "1/4 D" is "1/4.", "1 bar" and "1/1" are "1", and "1/1 D" is "1 1/2". */
juce::String simplifyLength (const juce::String& text)
{
    // The order matters: lower case comes first, so that "D" is found as "d", and "bars" goes
    // before "bar", which would leave an "s" behind.
    const auto length = text.toLowerCase().removeCharacters (" ").replace ("bars", {}).replace ("bar", {}).replaceCharacter ('d', '.');
    // "1/1 D" has become "1/1." by now. It turns into "11/2", which is what the table's "1 1/2"
    // becomes without its blank.
    return length == "1/1" ? "1" : length == "1/1." ? "11/2" : length;
}

/** The middle of the values that choose the division. "8t" and "/8t" are short for "1/8t". Not a number when there is no such division. */
template <size_t count>
double findDivision (const TempoDivision (&divisions)[count], const TypedText& typed)
{
    // A bare "8" is 8 bars where the table has them, as in clockRates, and 1/8 otherwise, as in
    // delayDivisions. With "bar" in the text the second reading is dropped, so that "4 bars"
    // doesn't end up as "1/4".
    const auto length = simplifyLength (typed.text);
    const auto partOfBar = typed.text.containsIgnoreCase ("bar") ? length : "1/" + length.trimCharactersAtStart ("/");

    // What was typed is tried on the whole table before its short form. The middle keeps rounding
    // from tipping the choice to a neighbour: "1/8" is entry 14 of the 24 delay divisions, so the
    // result is 14.5 / 24, about 0.604, and getTempoDivision() gets 14 from it again.
    for (auto& wanted : { length, partOfBar })
        for (size_t i = 0; i < count; ++i)
            if (simplifyLength (divisions[i].name) == wanted)
                return ((double) i + 0.5) / (double) count;

    // canRead() refuses a typed number that ends here, while getValueFromText() makes it 0.
    return std::numeric_limits<double>::quiet_NaN();
}

/** "C#3", "Db 3" or a number. */
double readNote (const TypedText& typed)
{
    if (typed.prefix.isEmpty())
        return typed.number;

    // From A to H, in the German way, where H is the B of others
    static constexpr int semitones[] { 9, 11, 0, 2, 4, 5, 7, 11 };
    // A letter beyond A to H counts like C, with no semitones. The accidental "b" has to be in
    // lower case, since "B" is a note.
    const auto letter = juce::CharacterFunctions::toUpperCase (typed.prefix[0]) - 'A';
    const auto accidental = typed.prefix[1] == '#' ? 1 : typed.prefix[1] == 'b' ? -1 : 0;

    // Octaves start at -2, so C3 is 60. "C#3" is 0 + 1 + 12 * 5 = 61, and "Db 3" is 2 - 1 + 60,
    // the same note.
    return (letter >= 0 && letter < 8 ? semitones[letter] : 0) + accidental + 12.0 * (std::trunc (typed.number) + 2.0);
}

double readPan (const TypedText& typed)
{
    // Tested before any number is used, so a word for the centre wins over digits behind it.
    if (typed.begins ("C") || typed.begins ("M"))
        return 0.5;

    // "L" or "R" alone means the far end. "L30" gives 0.5 - 0.005 * 30 = 0.35, and so does "-30",
    // as a number without a letter counts to the right.
    const auto percent = typed.hasNumber ? typed.number : typed.begins ("L") || typed.begins ("R") ? 100.0 : 0.0;
    return typed.begins ("L") ? 0.5 - 0.005 * std::abs (percent) : 0.5 + 0.005 * percent;
}

double readFade (const TypedText& typed)
{
    // The fourth root undoes the fourth power in writeFade(): a sixteenth of the longest delay
    // gives 0.5. The sign is dropped first, because a root of a negative number would not be a
    // number; the direction comes from ">" alone.
    const auto length = std::pow (std::abs (getNumberInUnit (typed, "ms")) / (1000.0 * longestLfoDelay), 0.25);
    // Fading out lies below 0, so the same 0.5 becomes -0.5, for which writeFade() finds the
    // length 0.5 again.
    return typed.text.containsChar ('>') ? length - 1.0 : length;
}

/** Searches for the value that shows a number. */
float findValue (const ParameterDescriptor& row, double shown)
{
    float low = 0.0f, high = 1.0f;

    // A number at or below the lowest one ends here. Past this point `low` shows less than the
    // wanted number, and the loop keeps it so.
    if (getShownNumber (row, low).value >= shown)
        return low;

    // `high` moves only to values that show at least the wanted number. Forty halvings bring the
    // two as close together as a float can tell, or within 2^-40. A number above the range never
    // moves `high`, which leaves 1.
    for (int i = 0; i < 40; ++i)
    {
        const auto middle = 0.5f * (low + high);
        (getShownNumber (row, middle).value < shown ? low : high) = middle;
    }

    // Where a stretch of values shows the same number, this is its lower end.
    return high;
}

float readNormalised (const ParameterDescriptor& row, const TypedText& typed)
{
    // What this function returns may lie outside 0 to 1 or be no number at all. getValueFromText()
    // limits it, and canRead() looks for the second case.
    const auto fromPlain = [&] (double plain) { return row.toNormalisedValue ((float) plain); };

    // Comes before the switch, so a kind with a list of names is read by the list whatever cases
    // follow. A number typed there is the position in the list.
    if (const auto choices = getChoices (row.displayKind); choices.count > 0)
        return fromPlain (findChoice (choices, typed));

    switch (row.displayKind)
    {
        // Without a word, numbers from 0.5 are on. Words other than these three are off.
        case DisplayKind::onOff:
            if (typed.prefix.isEmpty())
                return typed.number < 0.5 ? 0.0f : 1.0f;

            return typed.prefix.containsIgnoreCase ("on") || typed.prefix.containsIgnoreCase ("true")
                        || typed.prefix.containsIgnoreCase ("yes")
                     ? 1.0f
                     : 0.0f;

        // 0 is all channels, 1 to 16 are single ones and 17 is off, as getValueText() shows them.
        case DisplayKind::midiChannel:
            return fromPlain (typed.begins ("omni") ? 0.0 : typed.begins ("off") ? 17.0 : typed.number);

        case DisplayKind::soundParameter:
        {
            // A name gives the parameter's index; text that is no known name is taken as the index
            // itself.
            const auto id = AurikParameterManager::findParameterIdByName (typed.text.toStdString());
            return fromPlain (id == noParameter ? typed.number : getParameterLocation (id).index);
        }

        // 0 is shown as "Constant" here and not by its name in the list of sources, so the word
        // has to be caught before the list is searched.
        case DisplayKind::sourceOrConstant:
            return fromPlain (typed.begins ("cons") ? 0.0 : findChoice (getChoices (DisplayKind::modulationSource), typed));

        // These words have no digits. Without this line "-oo" would be read as the number 0, which
        // is 0 dB.
        case DisplayKind::level:
        case DisplayKind::linearGain:
            return typed.text.containsIgnoreCase ("oo") || typed.text.containsIgnoreCase ("inf") ? 0.0f : findValue (row, typed.number);

        case DisplayKind::noteName:
        case DisplayKind::triggerLimit:  return fromPlain (readNote (typed));
        case DisplayKind::pan:           return fromPlain (readPan (typed));
        // The plain value is a part of 4 octaves, or of 12 semitones below: 2 octaves and 6
        // semitones are both 0.5.
        case DisplayKind::octaves:       return fromPlain (typed.number / 4.0);
        // In a range from 0 the general rule for steps would count from the 1 that 0 shows, and a
        // typed 2 would become 1.
        case DisplayKind::arpNotes:      return fromPlain (typed.number);
        case DisplayKind::semitones:     return fromPlain (typed.number / 12.0);
        case DisplayKind::lfoFade:       return fromPlain (readFade (typed));
        case DisplayKind::clockRate:     return (float) findDivision (clockRates, typed);
        case DisplayKind::delayDivision: return (float) findDivision (delayDivisions, typed);
        // The reverse of writeSlope(): "Exp 40" is 0.5 - 0.005 * 40 = 0.3. "Linear" has the number
        // 0 and gives the middle.
        case DisplayKind::envelopeSlope: return (float) (0.5 + 0.005 * (typed.begins ("exp") ? -typed.number : typed.number));
        default:                         break;
    }

    // Takes off what the display adds to the plain value. An ordinal from 0 shows 1 at its start,
    // so a typed 3 is 3 - 1 + 0 = 2.
    if (row.isStepped())
        return fromPlain (typed.number - getShownNumber (row, 0.0f).value + row.minimum);

    // The typed unit is converted first, as the search compares with numbers in the unit of
    // getShownNumber().
    return findValue (row, getNumberInUnit (typed, getShownUnit (row)));
}

} // namespace

//==============================================================================
std::string AurikParameterManager::getValueText (const ParameterDescriptor& row, float normalised)
{
    // Written so that a value that is not a number fails the comparison and becomes 0.
    const auto v = normalised > 0.0f ? std::min (normalised, 1.0f) : 0.0f, plain = row.toPlainValue (v);
    const auto shown = getShownNumber (row, v);

    if (getChoices (row.displayKind).count > 0)
        return getChoice (row.displayKind, plain);

    switch (row.displayKind)
    {
        // These show nothing here. For the parameters of effects, SoundDocument::getValueText()
        // passes the row of the loaded effect instead, which has another kind.
        case DisplayKind::internal:
        case DisplayKind::hidden:
        case DisplayKind::text:
        case DisplayKind::path:
        case DisplayKind::effectParameter:  return {};

        case DisplayKind::onOff:            return plain < 0.5f ? "Off" : "On";
        // Just below full level, rounding could leave a tiny negative number of decibels; from
        // -0.01 dB upwards it shows as 0.
        case DisplayKind::level:            return write (shown.value > -0.01 ? rounded (0.0, 3) : shown);
        case DisplayKind::midiChannel:      return plain <= 0.0f ? "Omni" : plain > 16.0f ? "Off" : write (shown);
        // The full value would give 128, one above the highest note.
        case DisplayKind::noteName:         return getMidiNoteName (std::min (127, (int) (128.0f * v)));
        case DisplayKind::pan:              return writePan (plain);
        case DisplayKind::startPhase:       return plain == 0.0f ? "Free" : write (shown);
        // A row with a unit gets the bare number. Without one the text brings its own, in ms or s
        // by size.
        case DisplayKind::milliseconds:     return row.unit[0] != 0 ? write (shown) : writeTime (shown.value);
        case DisplayKind::lfoRate:          return writeFrequency (shown.value);
        case DisplayKind::lfoDelay:         return writeTime (shown.value);
        case DisplayKind::lfoFade:          return writeFade (plain);
        case DisplayKind::envelopeTime:
        case DisplayKind::glideTime:        return writeShortTime (shown.value);
        case DisplayKind::envelopeSlope:    return writeSlope (v);
        case DisplayKind::clockRate:        return getTempoDivision (clockRates, v).name;
        case DisplayKind::delayDivision:    return getTempoDivision (delayDivisions, v).name;
        case DisplayKind::arpRepeat:        return plain == 0.0f ? "Inf" : write (shown);
        case DisplayKind::arpStepCount:     return plain == 0.0f ? "Pat" : write (shown);
        // These are the generic names. A SoundDocument looks them up itself, with the effects that
        // it has loaded.
        case DisplayKind::soundParameter:   return getDescriptor (DocumentType::sound, (int) plain).longName;
        case DisplayKind::sourceOrConstant: return plain == 0.0f ? "Constant" : getChoice (DisplayKind::modulationSource, plain);
        default:                            return write (shown);
    }
}

float AurikParameterManager::getValueFromText (const ParameterDescriptor& row, const std::string& text)
{
    const auto value = readNormalised (row, TypedText (text));
    // The comparison also turns a result that is not a number into 0.
    return value > 0.0f ? std::min (value, 1.0f) : 0.0f;
}

int AurikParameterManager::getNumWholeSteps (const ParameterDescriptor& row) noexcept
{
    // The 8 and 24 are twice the 4 and 12 by which readNormalised() divides, so they have to
    // change together. The divisions are counted from their tables. 0 stands for kinds without
    // such steps.
    switch (row.displayKind)
    {
        case DisplayKind::octaves:       return 8;
        case DisplayKind::semitones:     return 24;
        case DisplayKind::clockRate:     return (int) std::size (clockRates);
        case DisplayKind::delayDivision: return (int) std::size (delayDivisions);
        default:                         return 0;
    }
}

/** A word that says nothing gives what a question mark does. Others may mean the same, but only where it is called so, as "Free". */
bool AurikParameterManager::canRead (const ParameterDescriptor& row, const std::string& text)
{
    // These words give the same value as a question mark, and the shown text need not begin with
    // them: "Center" is not the start of "Ctr". Without this list they would be refused.
    static constexpr std::pair<DisplayKind, const char*> otherNames[] { { DisplayKind::onOff, "no" }, { DisplayKind::onOff, "false" },
                                                                        { DisplayKind::pan, "C" },    { DisplayKind::pan, "M" } };
    const TypedText typed (text);

    // Any digit is enough, unless the text names a note length that the table lacks. An empty text
    // also consists only of these signs and is refused here; further down it would pass as the
    // start of any shown text.
    if (typed.hasNumber || typed.text.containsOnly ("+-.,"))
        return typed.hasNumber && ! std::isnan (readNormalised (row, typed));

    const auto value = getValueFromText (row, text);

    // A word is accepted if it moves the value away from what "?" gives, if the shown text begins
    // with it, or if it is in the list above. "free" gives a start phase of 0, as "?" does, but
    // passes because 0 is shown as "Free".
    return value != getValueFromText (row, "?") || juce::String::fromUTF8 (getValueText (row, value).c_str()).startsWithIgnoreCase (typed.text)
        || std::any_of (std::begin (otherNames), std::end (otherNames), [&] (auto& name) { return name.first == row.displayKind && typed.begins (name.second); });
}

} // namespace fennik
