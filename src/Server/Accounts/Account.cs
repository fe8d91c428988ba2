using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// One player. What the player may know stands in <see cref="State"/> just as it travels, so that any part of it can be
/// sent as it is; <see cref="Hidden"/> is the server's own.
/// </summary>
public sealed class Account
{
    private readonly Dictionary<string, byte[]> _savedParts = [];
    private byte[] _savedState;
    private byte[] _savedHidden;
    private FightPay _savedPay = FightPay.Full;

    internal Account(long uid, byte[] state, byte[] hidden)
    {
        Uid = uid;
        if (PlayerRecord.Read(state) is not { } whole || PlayerRecord.Read(hidden) is not { } wholeHidden)
        {
            throw new InvalidDataException($"The record of player {uid} is damaged. The server's next start mends it");
        }

        (State, Hidden) = (whole, wholeHidden);
        MarkSaved(state, hidden);
    }

    public long Uid { get; }

    public Amf State { get; private set; }

    public Amf Hidden { get; private set; }

    /// <summary>Logins that weren't a lost connection's return, since this server began.</summary>
    internal int Starts { get; set; }

    /// <summary>Of the game that logged in last, and of the content that it plays with.</summary>
    internal (string Game, string Content) Versions { get; set; } = ("", "");

    internal FightPay FightPay { get; set; } = FightPay.Full;

    internal RecentAnswers Answers { get; } = new();

    internal ToldStates Told { get; init; } = new();

    internal MissedPushes Pushes { get; init; } = new();

    /// <summary>By a clock that nobody sets; null while his game is connected, or until somebody has looked.</summary>
    internal TimeSpan? AbsentSince { get; set; }

    /// <summary>
    /// What is for some builds only goes by the number after the last point of the version. A game that doesn't name one gets nothing of it.
    /// </summary>
    internal void NoteBuild()
    {
        if (int.TryParse(Versions.Game[(Versions.Game.LastIndexOf('.') + 1)..], NumberStyles.None, CultureInfo.InvariantCulture, out var build))
        {
            State[Player.BuildKey] = build;
        }
        else
        {
            State.Unset(Player.BuildKey);
        }
    }

    /// <summary>Forgets everything since the last save.</summary>
    internal void Restore() => (State, Hidden, FightPay) = (Amf.Decode(_savedState), Amf.Decode(_savedHidden), _savedPay);

    /// <summary>The names of the parts of the state that aren't what was saved.</summary>
    internal HashSet<string> ChangedParts()
    {
        var changed = new HashSet<string>();
        foreach (var (name, part) in State.Content)
        {
            if (!_savedParts.TryGetValue(name, out var saved) || !part.Encode().AsSpan().SequenceEqual(saved))
            {
                changed.Add(name);
            }
        }

        return changed;
    }

    /// <summary>The bytes to be saved, or null if nothing has changed.</summary>
    internal (byte[] State, byte[] Hidden)? Changes()
    {
        var (state, hidden) = (State.Encode(), Hidden.Encode());
        return state.AsSpan().SequenceEqual(_savedState) && hidden.AsSpan().SequenceEqual(_savedHidden)
            ? null
            : (state, hidden);
    }

    [System.Diagnostics.CodeAnalysis.MemberNotNull(nameof(_savedState), nameof(_savedHidden))]
    internal void MarkSaved(byte[] state, byte[] hidden)
    {
        (_savedState, _savedHidden, _savedPay) = (state, hidden, FightPay);
        _savedParts.Clear();
        foreach (var (name, part) in State.Content)
        {
            _savedParts[name] = part.Encode();
        }
    }
}
