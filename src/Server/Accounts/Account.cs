using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// One player. What the player may know stands in <see cref="State"/> just as it travels, so that any part of it can be
/// sent as it is; <see cref="Hidden"/> is the server's own.
/// </summary>
public sealed class Account
{
    private byte[] _savedState;
    private byte[] _savedHidden;

    internal Account(long uid, byte[] state, byte[] hidden)
    {
        Uid = uid;
        _savedState = state;
        _savedHidden = hidden;
        (State, Hidden) = (Amf.Decode(state), Amf.Decode(hidden));
    }

    public long Uid { get; }

    public Amf State { get; private set; }

    public Amf Hidden { get; private set; }

    /// <summary>
    /// The last command that was carried out and its reply, which is repeated when the command comes again.
    /// </summary>
    internal string? LastSq { get; set; }

    internal byte[]? LastReply { get; set; }

    /// <summary>What was sent after that reply. A game that lost its connection may have missed it.</summary>
    internal byte[][] LastFollowers { get; set; } = [];

    internal bool MayHaveMissedFollowers { get; set; }

    /// <summary>Forgets everything since the last save.</summary>
    internal void Restore() => (State, Hidden) = (Amf.Decode(_savedState), Amf.Decode(_savedHidden));

    /// <summary>The bytes to be saved, or null if nothing has changed.</summary>
    internal (byte[] State, byte[] Hidden)? Changes()
    {
        var (state, hidden) = (State.Encode(), Hidden.Encode());
        return state.AsSpan().SequenceEqual(_savedState) && hidden.AsSpan().SequenceEqual(_savedHidden)
            ? null
            : (state, hidden);
    }

    internal void MarkSaved(byte[] state, byte[] hidden) => (_savedState, _savedHidden) = (state, hidden);
}
