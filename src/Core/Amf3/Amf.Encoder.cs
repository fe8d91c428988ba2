using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>One encode with its table of the texts that were written.</summary>
    private struct Encoder(Strap strap)
    {
        private readonly StringTable _strings = new();
        private bool _tooDeep;

        public int Encode(Amf value)
        {
            var before = strap.Length;
            Write(value, 0);
            return strap.Length - before;
        }

        private void Write(Amf value, int depth)
        {
            switch (value._type)
            {
                case AmfType.Undefined or AmfType.Null or AmfType.False or AmfType.True:
                    strap.Take(1)[0] = (byte)value._type;
                    break;
                case AmfType.Integer when value._integer is >= AMF_F3_MIN_INT and <= AMF_F3_MAX_INT:
                    strap.Take(1)[0] = (byte)AmfType.Integer;
                    WriteU29((uint)value._integer & 0x1FFFFFFF);
                    break;
                case AmfType.Integer:
                    WriteDouble(AmfType.Double, value._integer);
                    break;
                case AmfType.Double:
                    WriteDouble(AmfType.Double, value._double);
                    break;
                case AmfType.String:
                    strap.Take(1)[0] = (byte)AmfType.String;
                    var text = (string)value._body!;
                    WriteString(text, text.GetHashCode());
                    break;
                case AmfType.Date:
                    strap.Take(1)[0] = (byte)AmfType.Date;
                    WriteDouble((AmfType)1, value._double);
                    break;
                case AmfType.Array:
                    WriteArray(value, depth + 1);
                    break;
                default:
                    Log.Error($"Unsupported value type: {value._type}");
                    strap.Take(1)[0] = (byte)AmfType.Undefined;
                    break;
            }
        }

        /// <summary>One array too deep ends the walk: the tree may contain itself.</summary>
        private void WriteArray(Amf value, int depth)
        {
            if (depth > MaxDepth && !_tooDeep)
            {
                Log.Error("Too many arrays within arrays: the rest is left out");
                _tooDeep = true;
            }

            if (_tooDeep)
            {
                strap.Take(1)[0] = (byte)AmfType.Undefined;
                return;
            }

            var content = (AmfContent)value._body!;
            var dense = CollectionsMarshal.AsSpan(content.Dense);
            strap.Take(1)[0] = (byte)AmfType.Array;
            WriteU29(((uint)dense.Length << 1) | 1);
            foreach (ref readonly var entry in content.Entries)
            {
                if (entry.Key.Length == 0)
                {
                    // Its bytes would end the keyed part and spoil all that follows.
                    Log.Error("An entry without a key can't be encoded");
                    continue;
                }

                WriteString(entry.Key, entry.Hash);
                Write(entry.Value, depth);
            }

            strap.Take(1)[0] = 1;
            foreach (var child in dense)
            {
                Write(child, depth);
            }
        }

        private readonly void WriteDouble(AmfType marker, double number)
        {
            var room = strap.Take(1 + sizeof(double));
            room[0] = (byte)marker;
            BinaryPrimitives.WriteDoubleBigEndian(room[1..], number);
        }

        private readonly void WriteString(string text, int hash)
        {
            if (text.Length == 0)
            {
                strap.Take(1)[0] = 1;
                return;
            }

            if (_strings.FindOrAdd(text, hash) is var index and >= 0)
            {
                WriteU29((uint)index << 1);
                return;
            }

            // Short texts are written at once behind a header of one byte, which holds unless they prove too long.
            if (text.Length <= 63)
            {
                var room = strap.Reserve(1 + (text.Length * 3));
                var used = Encoding.UTF8.GetBytes(text, room[1..]);
                if (used <= 63)
                {
                    room[0] = (byte)((used << 1) | 1);
                    strap.Advance(1 + used);
                    return;
                }
            }

            var length = Encoding.UTF8.GetByteCount(text);
            WriteU29(((uint)length << 1) | 1);
            Encoding.UTF8.GetBytes(text, strap.Take(length));
        }

        private readonly void WriteU29(uint value)
        {
            switch (value)
            {
                case < 0x80:
                    strap.Take(1)[0] = (byte)value;
                    break;
                case < 0x4000:
                    var two = strap.Take(2);
                    two[1] = (byte)(value & 0x7F);
                    two[0] = (byte)((value >> 7) | 0x80);
                    break;
                case < 0x200000:
                    var three = strap.Take(3);
                    three[2] = (byte)(value & 0x7F);
                    three[1] = (byte)((value >> 7) | 0x80);
                    three[0] = (byte)((value >> 14) | 0x80);
                    break;
                default:
                    var four = strap.Take(4);
                    four[3] = (byte)value;
                    four[2] = (byte)((value >> 8) | 0x80);
                    four[1] = (byte)((value >> 15) | 0x80);
                    four[0] = (byte)((value >> 22) | 0x80);
                    break;
            }
        }
    }
}
