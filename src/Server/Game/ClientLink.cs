using System.Buffers.Binary;
using System.IO.Compression;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>The connection to one running game, over TCP or HTTP.</summary>
public abstract class ClientLink
{
    /// <summary>
    /// Maximum length of an uncompressed frame, in bytes. Longer ones are compressed, because the game can buffer only
    /// 256 KB.
    /// </summary>
    private const int LongestPlainBody = 96 * 1024;

    /// <summary>The account of the player who has logged in; null before the login.</summary>
    internal Account? Account { get; set; }

    /// <summary>Number of messages sent since the last login. The game counts them in the same way.</summary>
    internal int Sent { get; private set; }

    public void Send(Amf message)
    {
        Sent++;
        SendFrame(Frame(message));
    }

    /// <summary>Called at each login. Messages that still wait from an earlier login may be dropped.</summary>
    public virtual void Begin() => Sent = 0;

    public abstract void SendFrame(byte[] frame);

    public abstract void Close();

    internal static byte[] Frame(Amf message)
    {
        var frame = Net.Frames.Frame.Build(message);
        return frame.Length <= LongestPlainBody ? frame : Pack(frame.AsSpan(4));
    }

    private static byte[] Pack(ReadOnlySpan<byte> body)
    {
        using var packed = new MemoryStream();
        packed.Write("pack"u8);
        packed.Write(new byte[8]);
        using (var zlib = new ZLibStream(packed, CompressionLevel.Fastest, leaveOpen: true))
        {
            zlib.Write(body);
        }

        var frame = packed.ToArray();
        BinaryPrimitives.WriteInt32BigEndian(frame.AsSpan(4), frame.Length - 8);
        BinaryPrimitives.WriteInt32LittleEndian(frame.AsSpan(8), body.Length);
        return frame;
    }
}
