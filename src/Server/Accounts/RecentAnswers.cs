namespace Kesh.Server.Accounts;

/// <summary>
/// The server's latest answers to a player's commands, kept in case the game repeats a command. Each run of the game
/// numbers its commands from 1, and continues the numbers after a new connection, a login or a reload.
/// </summary>
internal sealed class RecentAnswers
{
    /// <summary>
    /// Maximum number of answers that are kept. The game waits for one answer at a time, so it never repeats an older
    /// command under the same number.
    /// </summary>
    public const int Most = 20;

    private readonly List<Answer> _answers = [];
    private bool _mayBeNewRun;

    public long LastNumber { get; private set; }

    /// <summary>
    /// Whether a game has reconnected since the latest answer was saved. That answer may belong to another game, which
    /// may still ask for it.
    /// </summary>
    public bool MayBeOfAnotherGame { get; set; }

    public void Add(Answer answer)
    {
        _answers.Add(answer);
        LastNumber = Math.Max(LastNumber, answer.Number);
        if (_answers.Count > Most)
        {
            _answers.RemoveAt(0);
        }
    }

    public Answer? Find(string sq, string fingerprint) =>
        _answers.Find(answer => answer.Sq == sq && (answer.Fingerprint ?? fingerprint) == fingerprint);

    /// <summary>
    /// Called when the game has been loaded. Its next command shows whether it was restarted or only reloaded.
    /// </summary>
    public void ExpectNewRun() => _mayBeNewRun = true;

    /// <summary>
    /// Whether the kept answers belong to an earlier run of the game than this command. Called before each command,
    /// except those that were queued before the game was last loaded.
    /// </summary>
    /// <param name="knowsState">
    /// Whether the command contains the number of a state. It can't be a repeated one then, so each loading of the game
    /// counts as a new run. Otherwise only the command's own number shows whether it is new.
    /// </param>
    public bool IsNewRun(string sq, string fingerprint, bool knowsState)
    {
        var number = Answer.NumberOf(sq);
        var isNew = _mayBeNewRun && LastNumber > 0
            && (knowsState || number == 1 || (number <= LastNumber && Find(sq, fingerprint) == null));
        _mayBeNewRun = isNew; // Stays set until the new run has been saved, because saving may fail.
        return isNew;
    }

    public void Clear()
    {
        _answers.Clear();
        LastNumber = 0;
        _mayBeNewRun = false;
    }
}
