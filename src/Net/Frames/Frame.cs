using System.Buffers.Binary;
using Kesh.Core.Amf3;

namespace Kesh.Net.Frames;

/// <summary>
/// Builds frames for the game server's protocol: the body's length in four bytes, most significant byte first, then the
/// body.
/// </summary>
public static class Frame
{
    public static byte[] Build(Amf body)
    {
        var strap = new Amf.Strap();
        strap.AddRange([0, 0, 0, 0]);
        var length = body.Encode(strap);
        var frame = strap.ToArray();
        BinaryPrimitives.WriteInt32BigEndian(frame, length);
        return frame;
    }
}
