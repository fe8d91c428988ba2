using System.Buffers.Binary;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>Encodes one message and remembers the texts that it has already written.</summary>
    private sealed class Encoder(Strap strap)
    {
        private readonly Dictionary<string, int> _strings = [];
        private bool _tooDeep;

        public void Write(Amf value, int depth = 0)
        {
            switch (value._type)
            {
                case AmfType.Undefined or AmfType.Null or AmfType.False or AmfType.True:
                    WriteMarker(value._type);
                    break;
                case AmfType.Integer when value._integer is >= AMF_F3_MIN_INT and <= AMF_F3_MAX_INT:
                    WriteMarker(AmfType.Integer);
                    WriteU29(value._integer & 0x1FFFFFFF);
                    break;
                case AmfType.Integer or AmfType.Double:
                    WriteMarker(AmfType.Double);
                    WriteDouble(value.DoubleValue());
                    break;
                case AmfType.String:
                    WriteMarker(AmfType.String);
                    WriteString((string)value._body!);
                    break;
                case AmfType.Date:
                    WriteMarker(AmfType.Date);
                    WriteU29(1);
                    WriteDouble(value._double);
                    break;
                case AmfType.Array:
                    WriteArray((AmfContent)value._body!, depth + 1);
                    break;
                default:
                    Log.Error($"Unsupported value type: {value._type}");
                    WriteMarker(AmfType.Undefined);
                    break;
            }
        }

        /// <summary>
        /// Writes an array. An array that is nested deeper than <see cref="MaxDepth"/> may contain itself, so it and
        /// all later arrays are written as undefined.
        /// </summary>
        private void WriteArray(AmfContent content, int depth)
        {
            if (depth > MaxDepth && !_tooDeep)
            {
                Log.Error("Too many arrays within arrays: the rest is left out");
                _tooDeep = true;
            }

            if (_tooDeep)
            {
                WriteMarker(AmfType.Undefined);
                return;
            }

            WriteMarker(AmfType.Array);
            WriteU29((content.Dense.Count << 1) | 1);
            foreach (var (key, child) in content.Keyed)
            {
                if (key.Length == 0)
                {
                    // Skip the entry, because the bytes of an empty key would end the keyed part. Everything after it
                    // would be read wrongly.
                    Log.Error("An entry without a key can't be encoded");
                    continue;
                }

                WriteString(key);
                Write(child, depth);
            }

            WriteString("");
            foreach (var child in content.Dense)
            {
                Write(child, depth);
            }
        }

        private void WriteMarker(AmfType type) => strap.Add((byte)type);

        private void WriteDouble(double number)
        {
            Span<byte> bytes = stackalloc byte[sizeof(double)];
            BinaryPrimitives.WriteDoubleBigEndian(bytes, number);
            strap.AddRange(bytes);
        }

        /// <summary>Writes a text, or its number if it was written before. Empty texts have no number.</summary>
        private void WriteString(string text)
        {
            if (_strings.TryGetValue(text, out var index))
            {
                WriteU29(index << 1);
                return;
            }

            if (text.Length > 0)
            {
                _strings.Add(text, _strings.Count);
            }

            var bytes = Encoding.UTF8.GetBytes(text);
            WriteU29((bytes.Length << 1) | 1);
            strap.AddRange(bytes);
        }

        /// <summary>Writes a number in one to four bytes. A fourth byte has eight bits, the others seven.</summary>
        private void WriteU29(int value)
        {
            if (value >= 1 << 21)
            {
                strap.AddRange([(byte)((value >> 22) | 0x80), (byte)((value >> 15) | 0x80), (byte)((value >> 8) | 0x80), (byte)value]);
                return;
            }

            if (value >= 1 << 14)
            {
                strap.Add((byte)((value >> 14) | 0x80));
            }

            if (value >= 1 << 7)
            {
                strap.Add((byte)((value >> 7) | 0x80));
            }

            strap.Add((byte)(value & 0x7F));
        }
    }
}
