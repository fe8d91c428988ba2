/*
 * Reads an AMF3 message from front to back by recursive descent. Read takes the type byte and
 * hands over to the method for that type; arrays come back to Read through ReadChild for each of
 * their values. The position, the value count and the tables of earlier strings and objects are
 * shared by all these calls, so a decoder serves a single message. A failure returns false through
 * all callers and ends the decoding, but values read until then stay attached to the result.
 */
using System.Buffers.Binary;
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
        /// Maximum number of errors that are logged for a message. After an error in a nested array, each array around
        /// it would log another line.
        /// </summary>
        private const int MaxErrors = 2;

        private readonly ReadOnlySpan<byte> _bytes = bytes;
        /// <summary>
        /// Earlier texts in the order of reading; a string reference is an index into this list.
        /// </summary>
        private readonly List<string> _strings = [];

        /// <summary>The values that references can refer to, and how many values each contains.</summary>
        private readonly List<(Amf Value, int Size)> _objects = [];
        private int _at;
        private int _errors;
        /// <summary>
        /// Values so far, including those repeated by references. A value that is written out takes
        /// at least one byte, so only references can raise this beyond the message's length.
        /// </summary>
        private int _values;

        /// <summary>Returns the number of bytes used, or -1 after an error.</summary>
        public int Decode(Amf value)
        {
            value.SetAmfType(AmfType.Undefined);
            return Read(value, 0) ? _at : -1;
        }

        private bool Read(Amf value, int depth)
        {
            var start = _at;
            if (start >= _bytes.Length)
            {
                return Fail("Can't decode type specifier", start);
            }

            _values++;
            // The byte isn't checked here; unknown types end in the default case.
            value.SetAmfType((AmfType)_bytes[_at++]);
            switch (value._type)
            {
                case AmfType.Undefined or AmfType.Null or AmfType.False or AmfType.True:
                    return true;
                case AmfType.Integer:
                    var number = ReadU29();
                    // Extends the sign of a 29-bit number: the shift to the left moves bit 28 into
                    // the sign bit, and the shift back copies it down. So 0x0FFFFFFF stays
                    // 268435455, while 0x1FFFFFFF becomes -1.
                    value._integer = number < 0 ? 0 : (number << 3) >> 3;
                    return number >= 0 || Fail("Can't decode integer", start + 1);
                case AmfType.Double:
                    return ReadDouble(value) || Fail("Can't decode double", start + 1);
                case AmfType.String:
                    var text = ReadString();
                    value._body = text ?? "";
                    return text != null || Fail("Can't decode string", start + 1);
                case AmfType.Date:
                    return ReadDate(value, start + 1);
                case AmfType.Array:
                    return ReadArray(value, start + 1, depth + 1);
                default:
                    return Fail($"Unsupported value type {value._type}", start);
            }
        }

        private bool ReadDate(Amf value, int start)
        {
            var header = ReadU29();
            if (header < 0)
            {
                return Fail("Can't decode date prefix", start);
            }

            // The lowest bit tells a reference (0) from a value that follows (1). For a reference,
            // the other bits are the index: header 6 means object 3.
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
            var header = ReadU29();
            if (header < 0)
            {
                return Fail("Can't decode array prefix", start);
            }

            if ((header & 1) == 0)
            {
                return TakeReference(value, header >> 1) || Fail("Missing array reference index", start);
            }

            // Nested arrays are read by recursion, so this limit also bounds the use of the stack.
            // The outermost array has depth 1.
            if (depth > MaxDepth)
            {
                return Fail("Too many arrays within arrays", start);
            }

            // The array takes its index before its content is read, because arrays and dates
            // inside it take the next ones. Adding it afterwards would shift the indexes that
            // references use. The size of 1 is provisional.
            var index = _objects.Count;
            var before = _values;
            _objects.Add((value, 1));
            var count = header >> 1;
            // Each element needs at least one byte, so a count above the number of remaining bytes
            // can't be right.
            if (_bytes.Length - _at < count)
            {
                return Fail("Invalid dense array portion size", start);
            }

            // Relies on SetAmfType in Read having created the content for the array type.
            var content = (AmfContent)value._body!;
            // This is the order in the message: first the named values up to an empty key, then
            // the counted ones.
            if (!ReadKeyed(content, depth) || !ReadDense(content, count, depth))
            {
                return false;
            }

            // The array itself was counted before its content, hence the 1. An array of three
            // integers has size 4.
            _objects[index] = (value, _values - before + 1);
            return true;
        }

        private bool ReadKeyed(AmfContent content, int depth)
        {
            while (true)
            {
                var at = _at;
                var key = ReadString();
                if (string.IsNullOrEmpty(key))
                {
                    return key != null || Fail("Can't decode array key", at);
                }

                // The child is attached before it is read, so that a partly read value is kept
                // after an error.
                if (!ReadChild(content.Keyed[key] = new Amf(), depth))
                {
                    return false;
                }
            }
        }

        private bool ReadDense(AmfContent content, int count, int depth)
        {
            for (var i = 0; i < count; i++)
            {
                var child = new Amf();
                content.Dense.Add(child);
                if (!ReadChild(child, depth))
                {
                    return false;
                }
            }

            return true;
        }

        private bool ReadChild(Amf child, int depth)
        {
            var at = _at;
            return Read(child, depth) || Fail("Can't decode array value", at);
        }

        /// <summary>Makes the value share the content of an earlier value to which a reference points.</summary>
        private bool TakeReference(Amf value, int index)
        {
            if (!allowReferences || index >= _objects.Count)
            {
                return false;
            }

            var (other, size) = _objects[index];
            // A reference costs as much as everything it repeats. Read has already counted the
            // value itself, so a reference to an array of size 4 adds 5 in total.
            _values += size;
            if (_values > MaxValues)
            {
                return false;
            }

            // The type comes from the earlier value as well. The integer isn't copied, because
            // only arrays and dates are in the table.
            value._type = other._type;
            value._body = other._body;
            value._double = other._double;
            return true;
        }

        /// <summary>Reads a text, or the number of an earlier text. Returns null after an error.</summary>
        private string? ReadString()
        {
            var header = ReadU29();
            var length = header >> 1;
            if (header < 0)
            {
                Fail("Can't decode string prefix");
                return null;
            }

            // As with objects, an even header is a reference: 4 means text 2, while 11 means that
            // five bytes follow.
            if ((header & 1) == 0)
            {
                if (length < _strings.Count)
                {
                    return _strings[length];
                }

                Fail("Missing string reference index");
                return null;
            }

            if (_bytes.Length - _at < length)
            {
                Fail("Invalid string length");
                return null;
            }

            // Invalid UTF-8 doesn't fail; it is decoded to replacement characters.
            var text = Encoding.UTF8.GetString(_bytes.Slice(_at, length));
            _at += length;
            // An empty text gets no number. If it did, all later string references would point to
            // the wrong text.
            if (length > 0)
            {
                _strings.Add(text);
            }

            return text;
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

        /// <summary>Reads a number of one to four bytes. Returns -1 if the bytes end too early.</summary>
        private int ReadU29()
        {
            // The first three bytes give seven bits each, and their high bit says that another
            // byte follows. So 0x81 0x00 is 128.
            var value = 0;
            for (var i = 0; i < 3 && _at < _bytes.Length; i++)
            {
                var next = _bytes[_at++];
                value = (value << 7) | (next & 0x7F);
                if (next < 0x80)
                {
                    return value;
                }
            }

            // A fourth byte gives all its eight bits, which makes 29 in total. The result is
            // therefore at most 0x1FFFFFFF, and -1 can't be mistaken for a number.
            return _at < _bytes.Length ? (value << 8) | _bytes[_at++] : -1;
        }

        private bool Fail(string what, int position) => Fail($"{what} at position {position}");

        private bool Fail(string line)
        {
            // Always returns false, so that callers can report and fail in one expression.
            if (_errors++ < MaxErrors)
            {
                Log.Error(line);
            }

            return false;
        }
    }
}
