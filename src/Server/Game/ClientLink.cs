using System.Buffers.Binary;
using System.IO.Compression;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>The way to one running game, whatever it travels over.</summary>
public abstract class ClientLink
{
    /// <summary>Longer messages go out packed. The game can hold little more than twice this at once.</summary>
    private const int LongestPlainBody = 96 * 1024;

    /// <summary>Who is at the other end; null before the login.</summary>
    internal Account? Account { get; set; }

    /// <summary>Messages since the last login: the game, too, counts anew with each connection.</summary>
    internal int Sent { get; private set; }

    public void Send(Amf message)
    {
        Sent++;
        SendFrame(Frame(message));
    }

    /// <summary>A new login: what was meant for an earlier one is of no use to it.</summary>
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
