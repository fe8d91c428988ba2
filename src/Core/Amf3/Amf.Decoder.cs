using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>
    /// Decodes one message. The bytes can't be trusted, so lengths are checked before memory is allocated for them, and
    /// nesting and references are limited.
    /// </summary>
    private ref struct Decoder(ReadOnlySpan<byte> bytes, bool allowReferences)
    {
        /// <summary>
        /// Maximum number of values in a message with references. Without this limit, a short message could repeat a
        /// large array thousands of times.
        /// </summary>
        private const int MaxValues = 1 << 24;

        /// <summary>
        /// Maximum initial capacity of a list and of the message's table of texts. Both grow if necessary.
        /// </summary>
        private const int MaxReserved = 1024;

        /// <summary>Maximum initial capacity for the keyed children of an array.</summary>
        private const int MaxExpected = 64;

        /// <summary>Maximum length of texts that are decoded into the reusable buffer, in bytes.</summary>
        private const int MaxCharacters = 512;

        /// <summary>Returned instead of a number if the bytes end too early.</summary>
        private const uint NoNumber = uint.MaxValue;

        /// <summary>Returned for an empty text, which has no index.</summary>
        private const int EmptyText = -1;
        private const int NoText = -2;

        /// <summary>
        /// Maximum number of errors that are logged for a message. After an error in a nested array, each array around
        /// it would log another line.
        /// </summary>
        private const int MaxErrors = 2;

        private readonly ReadOnlySpan<byte> _bytes = bytes;
        private KnownText[] _strings = new KnownText[Math.Clamp(bytes.Length / 32, 16, MaxReserved)];
        private int _stringsCount;

        /// <summary>
        /// The values that references can refer to. Few messages have references, so the list is created only for
        /// those.
        /// </summary>
        private List<(Amf Value, int Size)>? _objects;
        private bool _needsObjects;
        private char[]? _letters;
        private int _at;
        private int _errors;
        private int _values;

        /// <summary>Returns the number of bytes used, or -1 after an error.</summary>
        public int Decode(Amf value)
        {
            var isSound = Read(value, 0);
            if (_needsObjects)
            {
                var again = new Decoder(_bytes, allowReferences: true) { _objects = [] };
                return again.Decode(value);
            }

            return isSound ? _at : -1;
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private bool Read(Amf value, int depth)
        {
            var start = _at;
            if (start >= _bytes.Length)
            {
                return Fail("Can't decode type specifier", start);
            }

            _values++;
            var marker = (AmfType)_bytes[_at++];
            value._type = marker;
            value._body = null;
            switch (marker)
            {
                case AmfType.Undefined or AmfType.Null or AmfType.False or AmfType.True:
                    return true;
                case AmfType.Integer:
                    value._integer = 0;
                    var number = ReadU29();
                    if (number == NoNumber)
                    {
                        return Fail("Can't decode integer", start + 1);
                    }

                    value._integer = (int)(number << 3) >> 3;
                    return true;
                case AmfType.Double:
                    return ReadDouble(value) || Fail("Can't decode double", start + 1);
                case AmfType.String:
                    var text = ReadString();
                    if (text == NoText)
                    {
                        value._body = "";
                        return Fail("Can't decode string", start + 1);
                    }

                    value._body = text == EmptyText ? "" : _strings[text].Text;
                    return true;
                case AmfType.Date:
                    return ReadDate(value, start + 1);
                case AmfType.Array:
                    return ReadArray(value, start + 1, depth + 1);
                default:
                    return Fail($"Unsupported value type {marker}", start);
            }
        }

        private bool ReadDate(Amf value, int start)
        {
            var header = ReadU29();
            if (header == NoNumber)
            {
                return Fail("Can't decode date prefix", start);
            }

            if ((header & 1) == 0)
            {
                return TakeReference(value, header >> 1) || Fail("Missing date reference index", start);
            }

            _objects?.Add((value, 1));
            var at = _at;
            return ReadDouble(value) || Fail("Can't decode date", at);
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        private bool ReadArray(Amf value, int start, int depth)
        {
            var content = new AmfContent();
            value._body = content;
            var header = ReadU29();
            if (header == NoNumber)
            {
                return Fail("Can't decode array prefix", start);
            }

            if ((header & 1) == 0)
            {
                return TakeReference(value, header >> 1) || Fail("Missing array reference index", start);
            }

            if (depth > MaxDepth)
            {
                return Fail("Too many arrays within arrays", start);
            }

            var index = _objects?.Count ?? 0;
            var before = _values;
            _objects?.Add((value, 1));
            var count = (int)(header >> 1);
            if (_bytes.Length - _at < count)
            {
                return Fail("Invalid dense array portion size", start);
            }

            if (!ReadKeyed(content, depth) || !ReadDense(content, count, depth))
            {
                return false;
            }

            if (_objects != null)
            {
                _objects[index] = (value, _values - before + 1);
            }

            return true;
        }

        private bool ReadKeyed(AmfContent content, int depth)
        {
            var isSound = ReadEntries(content, depth);
            content.Settle();
            return isSound;
        }

        private bool ReadEntries(AmfContent content, int depth)
        {
            var first = -1;
            while (true)
            {
                var at = _at;
                var index = ReadString();
                if (index == NoText)
                {
                    return Fail("Can't decode array key", at);
                }

                if (index == EmptyText)
                {
                    if (first >= 0)
                    {
                        _strings[first].Size = content.Count;
                    }

                    return true;
                }

                ref var key = ref _strings[index];
                if (key.Hash == 0)
                {
                    key.Hash = key.Text.GetHashCode();
                }

                if (first < 0)
                {
                    // Reserve as many entries as the previous array with the same first key had, because both are
                    // probably records of the same list.
                    first = index;
                    content.Reserve(Math.Clamp(key.Size, 2, MaxExpected));
                }

                at = _at;
                var child = new Amf();
                content.Append(key.Text, key.Hash, child);
                if (!Read(child, depth))
                {
                    return Fail("Can't decode array value", at);
                }
            }
        }

        private bool ReadDense(AmfContent content, int count, int depth)
        {
            if (count == 0)
            {
                return true;
            }

            content.ReserveDense(Math.Min(count, MaxReserved));
            for (var i = 0; i < count; i++)
            {
                var at = _at;
                var child = new Amf();
                content.Add(child);
                if (!Read(child, depth))
                {
                    return Fail("Can't decode array value", at);
                }
            }

            return true;
        }

        /// <summary>Makes the value share the content of an earlier value to which a reference points.</summary>
        private bool TakeReference(Amf value, uint index)
        {
            _needsObjects = allowReferences && _objects == null;
            if (_objects == null || index >= _objects.Count)
            {
                return false;
            }

            var (other, size) = _objects[(int)index];
            _values += size;
            if (_values > MaxValues)
            {
                return false;
            }

            value._type = other._type;
            value._body = other._body;
            value._double = other._double;
            return true;
        }

        /// <summary>
        /// Reads a text. Returns its index in the message's table of texts, <see cref="EmptyText"/>, or
        /// <see cref="NoText"/> after an error.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private int ReadString()
        {
            var header = ReadU29();
            var index = (int)(header >> 1);
            return (header & 1) == 0 && index < _stringsCount ? index : ReadOtherString(header);
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        private int ReadOtherString(uint header)
        {
            var length = (int)(header >> 1);
            if (header == NoNumber || (header & 1) == 0 || _bytes.Length - _at < length)
            {
                Fail(header == NoNumber ? "Can't decode string prefix"
                    : (header & 1) == 0 ? "Missing string reference index"
                    : "Invalid string length");
                return NoText;
            }

            if (length == 0)
            {
                return EmptyText;
            }

            if (_stringsCount == _strings.Length)
            {
                Array.Resize(ref _strings, _stringsCount * 2);
            }

            var text = _bytes.Slice(_at, length);
            _at += length;
            _strings[_stringsCount] = new KnownText { Text = MakeText(text) };
            return _stringsCount++;
        }

        /// <summary>
        /// Converts the bytes to a text. For texts of medium length, this is faster than the runtime's method, which
        /// first counts the characters.
        /// </summary>
        private string MakeText(ReadOnlySpan<byte> utf8)
        {
            if (utf8.Length is <= 32 or > MaxCharacters)
            {
                return Encoding.UTF8.GetString(utf8);
            }

            _letters ??= new char[MaxCharacters];
            return new string(_letters, 0, Encoding.UTF8.GetChars(utf8, _letters));
        }

        private bool ReadDouble(Amf value)
        {
            if (_bytes.Length - _at < sizeof(double))
            {
                return false;
            }

            value._double = BinaryPrimitives.ReadDoubleBigEndian(_bytes[_at..]);
            _at += sizeof(double);
            return true;
        }

        /// <summary>
        /// Reads a number of one to four bytes. The same code reads those of one and of two bytes, because the
        /// processor couldn't predict a branch between them.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private uint ReadU29()
        {
            var at = _at;
            if (at + 1 >= _bytes.Length || (_bytes[at] & _bytes[at + 1]) >= 0x80)
            {
                return ReadOtherU29();
            }

            var more = _bytes[at] >> 7;
            _at = at + 1 + more;
            return (uint)(((_bytes[at] & 0x7F) << (more * 7)) | (_bytes[at + 1] & -more));
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        private uint ReadOtherU29()
        {
            var value = 0u;
            for (var i = 0; i < 4; i++)
            {
                if (_at >= _bytes.Length)
                {
                    return NoNumber;
                }

                uint next = _bytes[_at++];
                if (i == 3)
                {
                    return (value << 8) | next;
                }

                value = (value << 7) | (next & 0x7F);
                if (next < 0x80)
                {
                    break;
                }
            }

            return value;
        }

        private bool Fail(string what, int position) => Fail($"{what} at position {position}");

        private bool Fail(string line)
        {
            if (!_needsObjects && _errors++ < MaxErrors)
            {
                Log.Error(line);
            }

            return false;
        }


        /// <summary>A text that later parts of the message can refer to.</summary>
        private struct KnownText
        {
            public string Text;

            /// <summary>The hash if the text was used as a key; otherwise 0.</summary>
            public int Hash;

            /// <summary>Number of entries in the latest array that began with this key.</summary>
            public int Size;
        }
    }
}
