/*
 * Converts between values and plain .NET objects, and renders values as text for logs. Parse walks
 * lists and maps recursively and builds arrays through NewArray, Add and the key indexer. In the
 * other direction, Dump and ToMixArray each start a recursion at depth 1 and hand one tooDeep flag
 * by reference to all nested calls. Once an array exceeds MaxDepth the flag stays set, so later
 * sibling arrays are cut short as well and an array that contains itself can't multiply the
 * output.
 */
using System.Collections;
using System.Globalization;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

/// <content>Conversion to and from plain objects, and the text form for logs.</content>
public sealed partial class Amf
{
    /// <summary>
    /// Converts flags, texts, enumerations, lists, maps, a <see cref="CMixArray"/>, and numbers of the types int, long,
    /// float and double. Returns an <see cref="Amf"/> as it is. Anything else becomes undefined.
    /// </summary>
    public static Amf Parse(object? value)
    {
        switch (value)
        {
            case null:
                return new Amf();
            // The same instance is returned, not a copy, so a later change to it also shows in the
            // array that it was put into.
            case Amf amf:
                return amf;
            case bool flag:
                return new Amf { _type = flag ? AmfType.True : AmfType.False };
            // A long becomes a Double even if it would fit an Integer. Beyond 2^53 it can lose its
            // last digits: 9007199254740993 becomes 9007199254740992.
            case float or double or long:
                return Convert.ToDouble(value, CultureInfo.InvariantCulture);
            case int number:
                return number;
            case string text:
                return text;
            // Both parts end up in one array: ParseList fills the list first, then the keyed
            // values are added to the same object.
            case CMixArray mix:
                var both = ParseList(mix.Fixed);
                foreach (var (key, child) in mix.Dynamic)
                {
                    both[key] = Parse(child);
                }

                return both;
            case IDictionary map:
                var keyed = NewArray();
                foreach (DictionaryEntry entry in map)
                {
                    // Keys become texts, so the keys 1 and "1" of one map meet in the same entry
                    // and the later one wins.
                    keyed[Convert.ToString(entry.Key, CultureInfo.InvariantCulture)!] = Parse(entry.Value);
                }

                return keyed;
            case IList list:
                return ParseList(list);
            case Enum:
                return (int)value;
            default:
                return new Amf();
        }
    }

    public override string ToString() => Dump();

    public string Dump()
    {
        var text = new StringBuilder();
        var tooDeep = false;
        Dump(text, 1, ref tooDeep);
        return text.ToString();
    }

    /// <summary>Converts an array to plain objects. Other values result in an empty array.</summary>
    public CMixArray ToMixArray()
    {
        var tooDeep = false;
        return ToMixArray(1, ref tooDeep);
    }

    /// <summary>
    /// A null item is added as an undefined child instead of being skipped, so the positions stay
    /// the same as in the source list.
    /// </summary>
    private static Amf ParseList(IList list)
    {
        var array = NewArray();
        foreach (var item in list)
        {
            array.Add(Parse(item));
        }

        return array;
    }

    /// <summary>
    /// Appends the value's text. An array that is nested deeper than <see cref="MaxDepth"/> may contain itself, so it
    /// and all later arrays are shown as undefined.
    /// </summary>
    private void Dump(StringBuilder text, int depth, ref bool tooDeep)
    {
        switch (_type)
        {
            case AmfType.Null:
                text.Append("null");
                return;
            case AmfType.False:
                text.Append("false");
                return;
            case AmfType.True:
                text.Append("true");
                return;
            case AmfType.Integer or AmfType.Double:
                text.Append(StringValue());
                return;
            case AmfType.String:
                text.Append('"').Append((string)_body!).Append('"');
                return;
            case AmfType.Date:
                text.Append((int)_double);
                return;
            // The outermost array has depth 1, so depth 512 is still written and 513 isn't.
            case AmfType.Array when depth <= MaxDepth && !tooDeep:
                break;
            default:
                // Undefined values also get here, but only an array may set the flag. Otherwise
                // one undefined child would hide all arrays after it.
                tooDeep |= _type == AmfType.Array;
                text.Append("undefined");
                return;
        }

        // The list decides on the brackets, even if there are keyed children too. A list of 1 and
        // 2 gives " [", a new line, four spaces, "1, 2, ", a new line and " ]".
        var isList = IndexedSize() > 0;
        text.Append(isList ? " [\n" : " {\n");
        foreach (var (key, child) in Content)
        {
            text.Append(' ', depth * 4).Append('"').Append(key).Append("\":");
            child.Dump(text, depth + 1, ref tooDeep);
            text.Append(", \n");
        }

        text.Append(' ', depth * 4);
        foreach (var child in Children.Dense)
        {
            child.Dump(text, depth + 1, ref tooDeep);
            text.Append(", ");
        }

        text.Append('\n').Append(' ', (depth - 1) * 4).Append(isList ? " ]" : " }");
    }

    private CMixArray ToMixArray(int depth, ref bool tooDeep)
    {
        // The flag is only ever switched on here. From then on each further array in this
        // conversion becomes an empty CMixArray, not null.
        tooDeep |= depth > MaxDepth;
        if (tooDeep)
        {
            return new CMixArray(0, 0);
        }

        // A value that isn't an array has both sizes 0, so neither loop runs and the result is
        // empty.
        var mix = new CMixArray(IndexedSize(), AssocSize());
        foreach (var (key, child) in Content)
        {
            mix[key] = child.ToPlain(depth, ref tooDeep);
        }

        for (var i = 0; i < mix.FixedLength; i++)
        {
            // The indexer would turn another kind of value into an array, but this line is reached
            // only if the list has elements, so the value is one already.
            mix[i] = this[i].ToPlain(depth, ref tooDeep);
        }

        return mix;
    }

    private object? ToPlain(int depth, ref bool tooDeep)
    {
        switch (_type)
        {
            // Undefined and null become an empty text here, not a null reference.
            case AmfType.Undefined or AmfType.Null or AmfType.String:
                return StringValue();
            case AmfType.False or AmfType.True:
                return _type == AmfType.True;
            case AmfType.Integer:
                return _integer;
            case AmfType.Double:
                return _double;
            case AmfType.Array:
                return ToMixArray(depth + 1, ref tooDeep);
            case AmfType.Date:
                return null;
            default:
                Log.Error($"Unsupported value type: {_type}");
                return null;
        }
    }
}
