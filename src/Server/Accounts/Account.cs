using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The data of one player. The game gets parts of <see cref="State"/> exactly as they are stored here.
/// <see cref="Hidden"/> is for the server's own use.
/// </summary>
public sealed class Account
{
    /// <summary>
    /// Part of <see cref="Hidden"/> with the id of the run of the game in which the player was last logged in.
    /// </summary>
    private const string LastRun = "lastRun";

    /// <summary>
    /// Part of <see cref="Hidden"/> that is there while the game of <see cref="LastRun"/> may not know yet that its
    /// player had continued in another run before.
    /// </summary>
    private const string CameBack = "cameBack";

    /// <summary>Maximum length of a run's id, in characters. Real ids have 32.</summary>
    private const int LongestRun = 40;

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

    /// <summary>
    /// Number of times the player has loaded the game since the account was loaded into memory. Reconnects don't count.
    /// </summary>
    internal int Starts { get; set; }

    /// <summary>
    /// Versions of the game and of its content, and the fingerprint of its animations' lengths, as the game reported
    /// them at the player's last login. All are empty until the first login after the account was loaded into memory,
    /// and the fingerprint also if the game is too old to send one.
    /// </summary>
    internal (string Game, string Content, string Animations) Versions { get; set; } = ("", "", "");

    internal FightPay FightPay { get; set; } = FightPay.Full;

    /// <summary>The latest answers to the player's commands.</summary>
    internal Queue<Answer> Answers { get; } = new();

    /// <summary>Number of answers saved since the account was loaded into memory.</summary>
    internal int SavedAnswers { get; set; }

    internal ToldStates Told { get; init; } = new();

    internal MissedPushes Pushes { get; init; } = new();

    /// <summary>
    /// Time at which the server noticed that the player had no connection, on a monotonic clock. Null if it hasn't
    /// noticed that yet, or if the player is connected again.
    /// </summary>
    internal TimeSpan? AbsentSince { get; set; }

    /// <summary>
    /// Writes the build of the player's game into the state. The build is the last number of the game's version. If the
    /// version has no such number, the state contains no build.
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

    /// <summary>Id of the run of the game that logged in last.</summary>
    internal string Run => Hidden.GetString(LastRun);

    /// <summary>
    /// Whether the player's latest login came from another run of the game than this one. False if the game sends no id
    /// of its run.
    /// </summary>
    internal bool HasPlayedElsewhere(string run) => run.Length > 0 && Hidden.ContainsKey(LastRun) && Hidden.GetString(LastRun) != run;

    /// <summary>
    /// Saves the run of the game that logs in. Returns whether the player has continued in another run before this one.
    /// Repeats this until the game sends a command, because the answer to a login can be lost.
    /// </summary>
    /// <param name="run">If it is empty, as in earlier versions of the game, each login counts as a new run.</param>
    internal bool NoteRun(string run)
    {
        if (HasPlayedElsewhere(run))
        {
            Hidden[CameBack] = 1;
        }
        else if (Hidden.GetString(LastRun) != run)
        {
            Hidden.Unset(CameBack);
        }

        Hidden[LastRun] = run.Length is > 0 and <= LongestRun ? run : Guid.NewGuid().ToString("N");
        return Hidden.ContainsKey(CameBack);
    }

    /// <summary>
    /// Called when the game sends a command, so it has received the answer to its login. Returns whether this has
    /// changed <see cref="Hidden"/>.
    /// </summary>
    internal bool NoteCommand()
    {
        var isNew = Hidden.ContainsKey(CameBack);
        Hidden.Unset(CameBack);
        return isNew;
    }

    /// <summary>
    /// Undoes all changes to <see cref="State"/>, <see cref="Hidden"/> and <see cref="FightPay"/> since the last save.
    /// </summary>
    internal void Restore() => (State, Hidden, FightPay) = (Amf.Decode(_savedState), Amf.Decode(_savedHidden), _savedPay);

    /// <summary>
    /// Returns the names of the parts of the state that have changed or are new since the last save. Removed parts
    /// aren't included.
    /// </summary>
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

    /// <summary>Returns the bytes to be saved; null if nothing has changed.</summary>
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
