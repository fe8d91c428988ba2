using Kesh.Runtime;

namespace Kesh.Core.Amf3;

/// <summary>
/// A dynamic value, as used in messages and templates. An array can have a list of values and also values with keys.
/// </summary>
/// <remarks>
/// Reading a missing or unsuitable value returns a default. Reading a missing key by the indexer adds it. A value isn't
/// thread-safe: build it on one thread and then hand it over.
/// </remarks>
public sealed partial class Amf
{
    /// <summary>Integers outside this range are encoded as doubles.</summary>
    public const int AMF_F3_MIN_INT = -268435456;
    public const int AMF_F3_MAX_INT = 268435455;

    /// <summary>
    /// Maximum nesting depth of arrays that are encoded, decoded or converted to text or plain objects.
    /// </summary>
    public const int MaxDepth = 512;

    /// <summary>The content of values without keyed children. It must never be changed.</summary>
    public static readonly AmfContent EmptyDictionary = new();

    private AmfType _type;
    private int _integer;
    private double _double;

    /// <summary>A string, an <see cref="AmfContent"/> or null, depending on the type.</summary>
    private object? _body;

    public static IEnumerator<AmfEntry> EmptyEnumerator => Enumerate(EmptyDictionary);

    public static implicit operator Amf(string? text) => new() { _type = AmfType.String, _body = text ?? "" };

    public static implicit operator Amf(int number) => new() { _type = AmfType.Integer, _integer = number };

    public static implicit operator Amf(double number) => new() { _type = AmfType.Double, _double = number };

    /// <summary>Creates an array without children.</summary>
    public static Amf NewArray() => new() { _type = AmfType.Array, _body = new AmfContent() };

    public AmfType GetAmfType() => _type;

    public bool IsUndef() => _type == AmfType.Undefined;

    public bool IsString() => _type == AmfType.String;

    public bool IsInteger() => _type == AmfType.Integer;

    public bool IsArray() => _type == AmfType.Array;

    public bool IsObject() => AssocSize() > 0;

    public bool IsDictionary() => IsObject();

    public bool IsEmpty() => IndexedSize() == 0 && AssocSize() == 0;

    public int IndexedSize() => Children.Dense.Count;

    public int AssocSize() => Children.Count;

    /// <summary>The children with keys, in their order.</summary>
    public AmfContent Content => AssocSize() > 0 ? Children : EmptyDictionary;

    /// <summary>
    /// The child with this key. Turns the value into an array if necessary. Reading a missing key adds an undefined
    /// child.
    /// </summary>
    public Amf this[string key]
    {
        get
        {
            var content = AsArray();
            if (!content.TryGetValue(key, out var child))
            {
                child = new Amf();
                content.Keyed.Add(key, child);
            }

            return child;
        }
        set => AsArray().Keyed[key] = value ?? new Amf();
    }

    /// <summary>
    /// The child at this position of the list. Turns the value into an array if necessary. Reading beyond the end
    /// returns an undefined value.
    /// </summary>
    public Amf this[int position]
    {
        get
        {
            ArgumentOutOfRangeException.ThrowIfNegative(position);
            var list = AsArray().Dense;
            return position < list.Count ? list[position] : new Amf();
        }
        set
        {
            ArgumentOutOfRangeException.ThrowIfNegative(position);
            var list = AsArray().Dense;
            if (position < list.Count)
            {
                list[position] = value ?? new Amf();
                return;
            }

            Log.Error($"Can't set value at index {position}; size of array is {list.Count}");
        }
    }

    public void Add(Amf newVal) => AsArray().Dense.Add(newVal ?? new Amf());

    public bool ContainsKey(string key) => Child(key) != null;

    /// <summary>Like <see cref="ContainsKey"/>, but also turns the value into an array.</summary>
    public bool IsSet(string key) => AsArray().ContainsKey(key);

    public void Unset(string key) => AsArray().Keyed.Remove(key);

    /// <summary>Returns the children with keys, or those of the list if there are none.</summary>
    public List<Amf> ToList() => IsObject() ? [.. Content.Values] : [.. Children.Dense];

    /// <summary>Enumerates the children with keys, or those of the list if there are none.</summary>
    public IEnumerator<AmfEntry> GetEnumerator()
    {
        if (IsArray())
        {
            return Enumerate(Children);
        }

        Log.Error("Try to iterator for not array amf");
        return EmptyEnumerator;
    }

    /// <summary>
    /// Changes the type and removes the old text or children. Does nothing if the value already has this type.
    /// </summary>
    public void SetAmfType(AmfType type)
    {
        if (_type == type)
        {
            return;
        }

        _type = type;
        _body = type switch
        {
            AmfType.Array => new AmfContent(),
            AmfType.String => "",
            _ => null,
        };
    }

    /// <summary>Compares types and simple values. Two arrays always count as equal, and so do two dates.</summary>
    public bool EqualsNonObject(object? obj) => obj is Amf other && other._type == _type && _type switch
    {
        AmfType.Integer => _integer == other._integer,
        AmfType.Double => NearlyEqual((float)_double, (float)other._double),
        AmfType.String => (string)_body! == (string)other._body!,
        _ => true,
    };

    /// <summary>The content of an array; empty for any other value.</summary>
    private AmfContent Children => _body as AmfContent ?? EmptyDictionary;

    private AmfContent AsArray()
    {
        SetAmfType(AmfType.Array);
        return (AmfContent)_body!;
    }

    private Amf? Child(string key) => Children.TryGetValue(key, out var child) ? child : null;

    private static bool NearlyEqual(float a, float b) =>
        Math.Abs(b - a) < Math.Max(0.000001f * Math.Max(Math.Abs(a), Math.Abs(b)), float.Epsilon * 8f);

    private static IEnumerator<AmfEntry> Enumerate(AmfContent content)
    {
        if (content.Count > 0)
        {
            foreach (var (key, child) in content)
            {
                yield return new AmfEntry(key, child);
            }

            yield break;
        }

        for (var i = 0; i < content.Dense.Count; i++)
        {
            yield return new AmfEntry(null, content.Dense[i]);
        }
    }
}
