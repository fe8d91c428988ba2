using System.Buffers.Binary;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>
    /// One decode with its tables. The bytes may come from anywhere: nothing is allocated for lengths that the bytes
    /// don't bear out, and neither depth nor references can blow a message up.
    /// </summary>
    private ref struct Decoder(ReadOnlySpan<byte> bytes, bool allowReferences)
    {
        /// <summary>References make a message larger than its bytes; this many values are enough for any.</summary>
        private const int MostValues = 1 << 24;

        /// <summary>Places taken for a list at once; longer ones grow as their values turn up.</summary>
        private const int MostReserved = 1024;

        /// <summary>Places taken for keyed children at once.</summary>
        private const int MostExpected = 64;

        /// <summary>An array within an array, or a text within it, needs no third line in the log.</summary>
        private const int MostErrors = 2;

        private readonly ReadOnlySpan<byte> _bytes = bytes;
        private readonly List<(Amf Value, int Size)> _objects = new(Math.Clamp(bytes.Length / 48, 4, MostReserved));
        private readonly StringTable _keys = StringTable.Rent();
        private KnownText[] _strings = new KnownText[Math.Clamp(bytes.Length / 32, 16, MostReserved)];
        private int _stringsCount;
        private int _arrays;
        private int _at;
        private int _errors;
        private int _values;

        /// <summary>The number of bytes used, or -1.</summary>
        public int Decode(Amf value)
        {
            var isSound = Read(value, 0);
            _keys.Return();
            return isSound ? _at : -1;
        }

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
                    if (!ReadU29(out var number))
                    {
                        return Fail("Can't decode integer", start + 1);
                    }

                    value._integer = (int)(number << 3) >> 3;
                    return true;
                case AmfType.Double:
                    return ReadDouble(value) || Fail("Can't decode double", start + 1);
                case AmfType.String:
                    if (!ReadString(out var text, out _))
                    {
                        return Fail("Can't decode string", start + 1);
                    }

                    value._body = text;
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
            if (!ReadU29(out var header))
            {
                return Fail("Can't decode date prefix", start);
            }

            if ((header & 1) == 0)
            {
                return TakeReference(value, header >> 1) || Fail("Missing date reference index", start);
            }

            _objects.Add((value, 1));
            var at = _at;
            return ReadDouble(value) || Fail("Can't decode date", at);
        }

        private bool ReadArray(Amf value, int start, int depth)
        {
            var content = new AmfContent();
            value._body = content;
            if (!ReadU29(out var header))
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

            var index = _objects.Count;
            var before = _values;
            _objects.Add((value, 1));
            var count = (int)(header >> 1);
            if (_bytes.Length - _at < count)
            {
                return Fail("Invalid dense array portion size", start);
            }

            if (!ReadKeyed(content, depth) || !ReadDense(content, count, depth))
            {
                return false;
            }

            _objects[index] = (value, _values - before + 1);
            return true;
        }

        private bool ReadKeyed(AmfContent content, int depth)
        {
            AmfContent.Entry[] entries = [];
            var count = 0;
            var firstKey = 0;
            while (true)
            {
                var at = _at;
                if (!ReadString(out var text, out var index))
                {
                    Keep(content, entries, count);
                    return Fail("Can't decode array key", at);
                }

                if (text.Length == 0)
                {
                    Keep(content, entries, count);
                    if (count > 0)
                    {
                        _keys.SetSize(firstKey, count);
                    }

                    return true;
                }

                ref var key = ref KeyOf(index);
                if (count == 0)
                {
                    // The records of a list begin alike and have about as many entries.
                    firstKey = key.Number;
                    entries = new AmfContent.Entry[Math.Clamp(_keys.GetSize(firstKey), 4, MostExpected)];
                }
                else if (count == entries.Length)
                {
                    Array.Resize(ref entries, count * 2);
                }

                at = _at;
                var child = new Amf();
                ref var entry = ref entries[count++];
                entry.Key = text;
                entry.Value = child;
                entry.Hash = key.Hash;
                entry.Next = key.Number;
                if (!Read(child, depth))
                {
                    Keep(content, entries, count);
                    return Fail("Can't decode array value", at);
                }
            }
        }

        /// <summary>Most keys come again and again: hash and number are taken once.</summary>
        private readonly ref KnownText KeyOf(int index)
        {
            ref var known = ref _strings[index];
            if (known.Number < 0)
            {
                known.Hash = known.Text.GetHashCode();
                var number = _keys.FindOrAdd(known.Text, known.Hash);
                known.Number = number < 0 ? _keys.Count - 1 : number;
            }

            return ref known;
        }

        private void Keep(AmfContent content, AmfContent.Entry[] entries, int count)
        {
            if (count == 0)
            {
                return;
            }

            if (!AreKeysDifferent(entries.AsSpan(0, count)))
            {
                foreach (ref readonly var entry in entries.AsSpan(0, count))
                {
                    content.Set(entry.Key, entry.Hash, entry.Value);
                }

                return;
            }

            if (count < entries.Length / 2)
            {
                Array.Resize(ref entries, count);
            }

            content.Adopt(entries, count);
        }

        private bool AreKeysDifferent(ReadOnlySpan<AmfContent.Entry> entries)
        {
            _arrays++;
            foreach (ref readonly var entry in entries)
            {
                if (!_keys.IsFirstIn(_arrays, entry.Next))
                {
                    return false;
                }
            }

            return true;
        }

        private bool ReadDense(AmfContent content, int count, int depth)
        {
            if (count == 0)
            {
                return true;
            }

            content.ReserveDense(Math.Min(count, MostReserved));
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

        /// <summary>The value then shares its content with the one it refers to.</summary>
        private bool TakeReference(Amf value, uint index)
        {
            if (!allowReferences || index >= _objects.Count)
            {
                return false;
            }

            var (other, size) = _objects[(int)index];
            _values += size;
            if (_values > MostValues)
            {
                return false;
            }

            value._type = other._type;
            value._body = other._body;
            value._double = other._double;
            return true;
        }

        private bool ReadString(out string text, out int index)
        {
            text = "";
            index = -1;
            if (!ReadU29(out var header))
            {
                return Fail("Can't decode string prefix");
            }

            if ((header & 1) == 0)
            {
                index = (int)(header >> 1);
                if ((uint)index >= _stringsCount)
                {
                    return Fail("Missing string reference index");
                }

                text = _strings[index].Text;
                return true;
            }

            var length = (int)(header >> 1);
            if (length == 0)
            {
                return true;
            }

            if (_bytes.Length - _at < length)
            {
                return Fail("Invalid string length");
            }

            text = Encoding.UTF8.GetString(_bytes.Slice(_at, length));
            _at += length;
            index = _stringsCount++;
            if (index == _strings.Length)
            {
                Array.Resize(ref _strings, index * 2);
            }

            _strings[index].Text = text;
            _strings[index].Number = -1;
            return true;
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

        private bool ReadU29(out uint value)
        {
            value = 0;
            for (var i = 0; i < 4; i++)
            {
                if (_at >= _bytes.Length)
                {
                    return false;
                }

                uint next = _bytes[_at++];
                if (i == 3)
                {
                    value = (value << 8) | next;
                    return true;
                }

                value = (value << 7) | (next & 0x7F);
                if (next < 0x80)
                {
                    return true;
                }
            }

            return true;
        }

        private bool Fail(string what, int position) => Fail($"{what} at position {position}");

        private bool Fail(string line)
        {
            if (_errors++ < MostErrors)
            {
                Log.Error(line);
            }

            return false;
        }

        /// <summary>A text of the message. As a key it has a number, the same for equal texts; else -1.</summary>
        private struct KnownText
        {
            public string Text;
            public int Hash;
            public int Number;
        }
    }
}
