using Kesh.Runtime;

namespace Kesh.Core.Amf3;

/// <summary>
/// The one dynamic value of messages and templates. An array holds a dense list and children by key at once.
/// Reads never fail: they give a default. Mind that reading a missing key through the index adds it.
/// A value has no lock: it is built on one thread and then handed over whole.
/// </summary>
public sealed partial class Amf
{
    /// <summary>Integers outside this range travel as doubles.</summary>
    public const int AMF_F3_MIN_INT = -268435456;
    public const int AMF_F3_MAX_INT = 268435455;

    /// <summary>Deeper trees are refused by everything that goes through a whole tree.</summary>
    public const int MaxDepth = 512;

    /// <summary>Content of values without keyed children; never filled.</summary>
    public static readonly AmfContent EmptyDictionary = new();

    private AmfType _type;
    private int _integer;
    private double _double;

    /// <summary>A text or an <see cref="AmfContent"/>, by the kind.</summary>
    private object? _body;

    public static Enumerator EmptyEnumerator => new(EmptyDictionary);

    public static implicit operator Amf(string? text) => new() { _type = AmfType.String, _body = text ?? "" };

    public static implicit operator Amf(int number) => new() { _type = AmfType.Integer, _integer = number };

    public static implicit operator Amf(double number) => new() { _type = AmfType.Double, _double = number };

    /// <summary>An array without children.</summary>
    public static Amf NewArray() => new() { _type = AmfType.Array, _body = new AmfContent() };

    public AmfType GetAmfType() => _type;

    public bool IsUndef() => _type == AmfType.Undefined;

    public bool IsString() => _type == AmfType.String;

    public bool IsInteger() => _type == AmfType.Integer;

    public bool IsArray() => _type == AmfType.Array;

    public bool IsObject() => AssocSize() > 0;

    public bool IsDictionary() => IsObject();

    public bool IsEmpty() => IndexedSize() == 0 && AssocSize() == 0;

    public int IndexedSize() => _type == AmfType.Array ? ((AmfContent)_body!).Dense.Length : 0;

    public int AssocSize() => _type == AmfType.Array ? ((AmfContent)_body!).Count : 0;

    /// <summary>The children by key, in their order.</summary>
    public AmfContent Content => AssocSize() > 0 ? (AmfContent)_body! : EmptyDictionary;

    /// <summary>Makes the value an array if it is none. Reading a missing key adds an undefined child.</summary>
    public Amf this[string key]
    {
        get
        {
            var content = AsArray();
            if (!content.TryGetValue(key, out var child))
            {
                child = new Amf();
                content.Set(key, child);
            }

            return child;
        }
        set => AsArray().Set(key, value ?? new Amf());
    }

    /// <summary>
    /// Makes the value an array if it is none. A read beyond the dense list gives an undefined value.
    /// </summary>
    public Amf this[int position]
    {
        get
        {
            ArgumentOutOfRangeException.ThrowIfNegative(position);
            var content = AsArray();
            return position < IndexedSize() ? content.Dense[position] : new Amf();
        }
        set
        {
            ArgumentOutOfRangeException.ThrowIfNegative(position);
            var content = AsArray();
            if (position < IndexedSize())
            {
                content.Dense[position] = value ?? new Amf();
                return;
            }

            Log.Error($"Can't set value at index {position}; size of array is {IndexedSize()}");
        }
    }

    public void Add(Amf newVal) => AsArray().Add(newVal ?? new Amf());

    public bool ContainsKey(string key) => Child(key) != null;

    /// <summary>Like <see cref="ContainsKey"/>, but makes the value an array.</summary>
    public bool IsSet(string key) => AsArray().ContainsKey(key);

    public void Unset(string key) => AsArray().Remove(key);

    /// <summary>The keyed children if there are any, else the dense ones.</summary>
    public List<Amf> ToList() => AssocSize() > 0 ? [.. Content.Values] : [.. Dense];

    /// <summary>Goes through the keyed children if there are any, else through the dense ones.</summary>
    public Enumerator GetEnumerator()
    {
        if (_type == AmfType.Array)
        {
            return new Enumerator((AmfContent)_body!);
        }

        Log.Error("Try to iterator for not array amf");
        return EmptyEnumerator;
    }

    /// <summary>Drops what the old kind held. A value that is of that kind already stays as it is.</summary>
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

    /// <summary>Compares kinds and plain values. Arrays count as equal whatever they hold.</summary>
    public bool EqualsNonObject(object? obj) => obj is Amf other && other._type == _type && _type switch
    {
        AmfType.Integer => _integer == other._integer,
        AmfType.Double => NearlyEqual((float)_double, (float)other._double),
        AmfType.String => (string)_body! == (string)other._body!,
        _ => true,
    };

    private ReadOnlySpan<Amf> Dense => _type == AmfType.Array ? ((AmfContent)_body!).Dense : default;

    private AmfContent AsArray()
    {
        SetAmfType(AmfType.Array);
        return (AmfContent)_body!;
    }

    private Amf? Child(string key) =>
        _type == AmfType.Array && ((AmfContent)_body!).TryGetValue(key, out var child) ? child : null;

    private static bool NearlyEqual(float a, float b) =>
        Math.Abs(b - a) < Math.Max(0.000001f * Math.Max(Math.Abs(a), Math.Abs(b)), float.Epsilon * 8f);

    public struct Enumerator(AmfContent content)
    {
        private int _at = -1;

        public readonly AmfEntry Current => content.Count > 0
            ? new AmfEntry(content.Entries[_at].Key, content.Entries[_at].Value)
            : new AmfEntry(null, content.Dense[_at]);

        public bool MoveNext() => ++_at < (content.Count > 0 ? content.Count : content.Dense.Length);
    }
}
