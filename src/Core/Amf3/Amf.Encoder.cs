using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>Encodes one message and remembers the texts that it has already written.</summary>
    private ref struct Encoder(Strap strap)
    {
        /// <summary>
        /// Number of bytes that must be free before a value is written. They are enough for a known key, the value's
        /// marker and a number or date.
        /// </summary>
        private const int SmallValue = 16;

        private readonly StringTable _strings = StringTable.Rent();
        private Span<byte> _room = strap.Reserve(SmallValue);
        private int _at;
        private bool _tooDeep;

        public int Encode(Amf value)
        {
            var before = strap.Length;
            Write(value, 0);
            strap.Advance(_at);
            _strings.Return();
            return strap.Length - before;
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private void Write(Amf value, int depth)
        {
            switch (value._type)
            {
                case AmfType.Undefined or AmfType.Null or AmfType.False or AmfType.True:
                    _room[_at++] = (byte)value._type;
                    break;
                case AmfType.Integer when value._integer is >= AMF_F3_MIN_INT and <= AMF_F3_MAX_INT:
                    _room[_at++] = (byte)AmfType.Integer;
                    WriteU29((uint)value._integer & 0x1FFFFFFF);
                    break;
                case AmfType.Integer:
                    WriteDouble(AmfType.Double, value._integer);
                    break;
                case AmfType.Double:
                    WriteDouble(AmfType.Double, value._double);
                    break;
                case AmfType.String:
                    _room[_at++] = (byte)AmfType.String;
                    var text = (string)value._body!;
                    WriteString(text, text.Length == 0 ? -1 : _strings.FindOrAdd(text, text.GetHashCode()));
                    break;
                case AmfType.Date:
                    _room[_at++] = (byte)AmfType.Date;
                    WriteDouble((AmfType)1, value._double);
                    break;
                case AmfType.Array:
                    WriteArray(value, depth + 1);
                    break;
                default:
                    Log.Error($"Unsupported value type: {value._type}");
                    _room[_at++] = (byte)AmfType.Undefined;
                    break;
            }
        }

        /// <summary>
        /// Writes an array. An array that is nested deeper than <see cref="MaxDepth"/> may contain itself, so it and
        /// all later arrays are written as undefined.
        /// </summary>
        private void WriteArray(Amf value, int depth)
        {
            if (depth > MaxDepth && !_tooDeep)
            {
                Log.Error("Too many arrays within arrays: the rest is left out");
                _tooDeep = true;
            }

            if (_tooDeep)
            {
                _room[_at++] = (byte)AmfType.Undefined;
                return;
            }

            var content = (AmfContent)value._body!;
            var dense = content.Dense;
            _room[_at++] = (byte)AmfType.Array;
            WriteU29(((uint)dense.Length << 1) | 1);
            foreach (ref readonly var entry in content.Entries)
            {
                if (entry.Key.Length == 0)
                {
                    // Skip the entry, because the bytes of an empty key would end the keyed part. Everything after it
                    // would be read wrongly.
                    Log.Error("An entry without a key can't be encoded");
                    continue;
                }

                Reserve(SmallValue);
                WriteString(entry.Key, _strings.FindOrAddKey(entry.Key, entry.Hash));
                Write(entry.Value, depth);
            }

            Reserve(SmallValue);
            _room[_at++] = 1;
            foreach (var child in dense)
            {
                Reserve(SmallValue);
                Write(child, depth);
            }
        }

        /// <param name="index">The text's index among those already written, or -1 if it is new or empty.</param>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private void WriteString(string text, int index)
        {
            if (index >= 0)
            {
                WriteU29((uint)index << 1);
            }
            else
            {
                WriteNewString(text);
            }
        }

        private void WriteDouble(AmfType marker, double number)
        {
            var room = _room.Slice(_at, 1 + sizeof(double));
            room[0] = (byte)marker;
            BinaryPrimitives.WriteDoubleBigEndian(room[1..], number);
            _at += 1 + sizeof(double);
        }

        /// <summary>Writes the text and makes sure that there is room for a small value after it.</summary>
        private void WriteNewString(string text)
        {
            // A short text is written after a header of one byte. If it turns out to need a longer header, it is
            // written again.
            if (text.Length <= 63)
            {
                Reserve(1 + (text.Length * 3) + SmallValue);
                var used = Encoding.UTF8.GetBytes(text, _room[(_at + 1)..]);
                if (used <= 63)
                {
                    _room[_at] = (byte)((used << 1) | 1);
                    _at += 1 + used;
                    return;
                }
            }

            var length = Encoding.UTF8.GetByteCount(text);
            Reserve(4 + length + SmallValue);
            WriteU29(((uint)length << 1) | 1);
            _at += Encoding.UTF8.GetBytes(text, _room[_at..]);
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private void WriteU29(uint value)
        {
            if (value < 0x80)
            {
                _room[_at++] = (byte)value;
            }
            else if (value < 0x4000)
            {
                var room = _room.Slice(_at, 2);
                room[0] = (byte)((value >> 7) | 0x80);
                room[1] = (byte)(value & 0x7F);
                _at += 2;
            }
            else
            {
                WriteLongU29(value);
            }
        }

        private void WriteLongU29(uint value)
        {
            var room = _room[_at..];
            switch (value)
            {
                case < 0x200000:
                    room[2] = (byte)(value & 0x7F);
                    room[1] = (byte)((value >> 7) | 0x80);
                    room[0] = (byte)((value >> 14) | 0x80);
                    _at += 3;
                    break;
                default:
                    room[3] = (byte)value;
                    room[2] = (byte)((value >> 8) | 0x80);
                    room[1] = (byte)((value >> 15) | 0x80);
                    room[0] = (byte)((value >> 22) | 0x80);
                    _at += 4;
                    break;
            }
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private void Reserve(int count)
        {
            if (_room.Length - _at < count)
            {
                Grow(count);
            }
        }

        private void Grow(int count)
        {
            strap.Advance(_at);
            _at = 0;
            _room = strap.Reserve(count);
        }
    }
}
