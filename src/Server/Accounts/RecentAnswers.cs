namespace Kesh.Server.Accounts;

/// <summary>
/// The answers to the last commands of one run of the game. A run counts its commands from 1 and upwards, through all its
/// connections, logins and reloads; the next run counts anew.
/// </summary>
internal sealed class RecentAnswers
{
    /// <summary>The game waits for one answer at a time, so no older command comes again.</summary>
    public const int Most = 20;

    private readonly List<Answer> _answers = [];
    private bool _mayBeNewRun;

    public long LastNumber { get; private set; }

    public void Add(Answer answer)
    {
        _answers.Add(answer);
        LastNumber = Math.Max(LastNumber, answer.Number);
        if (_answers.Count > Most)
        {
            _answers.RemoveAt(0);
        }
    }

    public Answer? Find(string sq, string said) => _answers.Find(answer => answer.Sq == sq && (answer.Said ?? said) == said);

    /// <summary>The game has loaded: the next command tells whether it also was started.</summary>
    public void ExpectNewRun() => _mayBeNewRun = true;

    /// <summary>Whether a command shows that the game was started anew; asked before each one.</summary>
    public bool IsNewRun(string sq, string said)
    {
        var number = Answer.NumberOf(sq);
        var isNew = _mayBeNewRun && LastNumber > 0 && (number == 1 || (number <= LastNumber && Find(sq, said) == null));
        _mayBeNewRun = isNew; // Until it has begun: on a full disk it can't.
        return isNew;
    }

    public void Clear()
    {
        _answers.Clear();
        LastNumber = 0;
        _mayBeNewRun = false;
    }
}
