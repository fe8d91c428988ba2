namespace Kesh.Core.Amf3;

/// <content>Conversion to and from AMF3 bytes.</content>
public sealed partial class Amf
{
    /// <summary>Decodes a value. Errors are only logged, and whatever was read before them is kept.</summary>
    public static Amf Decode(byte[] data)
    {
        var value = new Amf();
        value.Decode(data, data.Length);
        return value;
    }

    /// <summary>
    /// Decodes the first <paramref name="size"/> bytes of the buffer into this value. Returns the number of bytes used,
    /// or -1 after an error.
    /// </summary>
    public int Decode(byte[] buf, int size) => Decode(buf.AsSpan(0, Math.Clamp(size, 0, buf.Length)));

    public int Decode(ReadOnlySpan<byte> bytes) => new Decoder(bytes, allowReferences: true).Decode(this);

    /// <summary>
    /// Decodes a value from an untrusted source. It refuses references to arrays and dates, so that a few bytes can't
    /// stand for a huge number of values. Our encoder never writes such references.
    /// </summary>
    public int DecodeTree(ReadOnlySpan<byte> bytes) => new Decoder(bytes, allowReferences: false).Decode(this);

    /// <summary>
    /// Appends the value's bytes to the buffer and returns their number. Errors are only logged; parts of the value may
    /// then be missing.
    /// </summary>
    public int Encode(Strap strap)
    {
        var before = strap.Count;
        new Encoder(strap).Write(this);
        return strap.Count - before;
    }

    public byte[] Encode()
    {
        var strap = new Strap();
        Encode(strap);
        return strap.ToArray();
    }

    public void SerializeAmf(Stream stream) => stream.Write(Encode());

    public bool Save(string fileName)
    {
        File.WriteAllBytes(fileName, Encode());
        return true;
    }

    /// <summary>The bytes of one or more encoded values.</summary>
    public sealed class Strap : List<byte>;
}
