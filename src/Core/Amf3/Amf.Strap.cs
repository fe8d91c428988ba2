namespace Kesh.Core.Amf3;

public sealed partial class Amf
{
    /// <summary>A buffer for the bytes of one or more encoded values. It can be cleared and reused.</summary>
    public sealed class Strap
    {
        private byte[] _bytes = new byte[256];

        public int Length { get; private set; }

        public ReadOnlySpan<byte> Written => _bytes.AsSpan(0, Length);

        public byte[] ToArray() => Written.ToArray();

        public void Clear() => Length = 0;

        public void Append(ReadOnlySpan<byte> bytes)
        {
            bytes.CopyTo(Reserve(bytes.Length));
            Advance(bytes.Length);
        }

        /// <summary>
        /// Returns free space for at least this number of bytes. Call <see cref="Advance"/> with the number that was
        /// used.
        /// </summary>
        internal Span<byte> Reserve(int count)
        {
            if (_bytes.Length - Length < count)
            {
                Array.Resize(ref _bytes, Math.Max(_bytes.Length * 2, checked(Length + count)));
            }

            return _bytes.AsSpan(Length);
        }

        internal void Advance(int count) => Length += count;
    }
}
