namespace Kesh.Core.Amf3;

/// <summary>To and from AMF3 bytes.</summary>
public sealed partial class Amf
{
    /// <summary>A new value; errors are only logged, and what was read before them stays.</summary>
    public static Amf Decode(byte[] data)
    {
        var value = new Amf();
        value.Decode(data, data.Length);
        return value;
    }

    /// <summary>
    /// Fills this value from the first bytes of the buffer. The number of bytes used, or -1 after an error.
    /// </summary>
    public int Decode(byte[] buf, int size) => Decode(buf.AsSpan(0, Math.Clamp(size, 0, buf.Length)));

    public int Decode(ReadOnlySpan<byte> bytes) => new Decoder(bytes, allowReferences: true).Decode(this);

    /// <summary>
    /// Refuses references to arrays and dates, which our own encoder never writes: what comes out is a plain tree, no
    /// larger than its bytes.
    /// </summary>
    public int DecodeTree(ReadOnlySpan<byte> bytes) => new Decoder(bytes, allowReferences: false).Decode(this);

    /// <summary>Appends the value's bytes and tells their number. It never fails.</summary>
    public int Encode(Strap strap) => new Encoder(strap).Encode(this);

    public byte[] Encode()
    {
        var strap = new Strap();
        Encode(strap);
        return strap.ToArray();
    }

    public void SerializeAmf(Stream stream)
    {
        var strap = new Strap();
        Encode(strap);
        stream.Write(strap.Written);
    }

    public bool Save(string fileName)
    {
        using var file = File.Create(fileName);
        SerializeAmf(file);
        return true;
    }
}
