using Kesh.Core.Amf3;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// The players' data. A command's outcome and its answer are one transaction: the process may be killed at any moment.
/// The caller makes sure that one thread at a time works here.
/// </summary>
public sealed class AccountStore : IDisposable
{
    /// <summary>Small numbers are bots.</summary>
    private const long FirstUid = 1000;

    /// <summary>Of the answers that are known by their content. More than a game could ever keep back.</summary>
    private const int MostKnownByContent = 1000;

    private readonly string? _file;
    private readonly Database _database;
    private readonly Dictionary<long, Account> _accounts = [];

    /// <summary>Of players who have left the memory: their games must not take us for a server that has just started.</summary>
    private readonly Dictionary<long, (ToldStates Told, MissedPushes Pushes)> _gone = [];

    public AccountStore(string? file)
    {
        _file = file;
        _database = new Database(file);
        Ways = new AccountWays(_database);
        Lists = new SeasonLists(_database);
        try
        {
            DataSteps.Take(_database);
        }
        catch
        {
            _database.Dispose();
            throw;
        }
    }

    /// <summary>What leads to the players.</summary>
    internal AccountWays Ways { get; }

    /// <summary>How past seasons ended.</summary>
    internal SeasonLists Lists { get; }

    /// <summary>
    /// The account of a device; a new one gets the state that <paramref name="create"/> makes for its number.
    /// </summary>
    public Account FindOrCreate(string device, Func<long, Amf> create)
    {
        var known = Ways.FindPlayer(device);
        if (known != null && Find(known.Value) is { } account)
        {
            return account;
        }

        // Who is known without a record has lost it by some damage. The number of somebody who is gone never means another.
        var uid = known ?? _database.Get<long>(
            """
            SELECT max(coalesce(max(uid) + 1, 0), ?1) FROM
                (SELECT uid FROM players UNION ALL SELECT uid FROM deleted UNION ALL SELECT uid FROM devices UNION ALL SELECT uid FROM codes)
            """,
            FirstUid);
        var state = create(uid).Encode();
        _database.Together(() =>
        {
            _database.Run("INSERT INTO players (uid, state, hidden) VALUES (?1, ?2, ?3)", uid, state, Amf.NewArray().Encode());
            Ways.Lead(device, uid);
        });
        return Find(uid)!;
    }

    /// <summary>
    /// When a server begins, before anybody plays: mends what is damaged as far as a copy of the data allows, and makes the next copy.
    /// </summary>
    public void Secure(DateTimeOffset now)
    {
        if (_file != null)
        {
            var copy = new DataCopy(_file);
            DamagedPlayers.Repair(_database, copy, _file);
            copy.Make(_database, now);
        }
    }

    /// <summary>Those who are in memory.</summary>
    internal IReadOnlyCollection<Account> Present => _accounts.Values;

    /// <summary>Everybody's state as it was last saved.</summary>
    internal IEnumerable<(long Uid, Amf State)> ReadAll() => ReadEverybody("state");

    /// <summary>For a look at somebody: nothing of it may be changed.</summary>
    internal Amf? Peek(long uid) => _accounts.TryGetValue(uid, out var account)
        ? account.State
        : _database.Read("SELECT state FROM players WHERE uid = ?1", static row => PlayerRecord.Read(row.GetFieldValue<byte[]>(0)), uid).FirstOrDefault();

    public Account? Find(long uid)
    {
        if (_accounts.TryGetValue(uid, out var account))
        {
            return account;
        }

        var hasBeenHere = _gone.Remove(uid, out var heard);
        account = _database.Read(
            "SELECT state, hidden FROM players WHERE uid = ?1",
            row => new Account(uid, row.GetFieldValue<byte[]>(0), row.GetFieldValue<byte[]>(1))
            {
                Told = heard.Told ?? new ToldStates(), Pushes = heard.Pushes ?? new MissedPushes(),
            },
            uid).FirstOrDefault();
        if (account != null)
        {
            if (!hasBeenHere)
            {
                OpenFight.Forgive(account, hasGameLived: false);
                Save(account);
            }

            _accounts.Add(uid, account);
            ReadAnswers("SELECT sq, said, content, reply, state_within FROM answers WHERE uid = ?1 AND sq <> '' ORDER BY id", uid)
                .ForEach(account.Answers.Add);
        }

        return account;
    }

    /// <summary>Leaves of the player in memory what the file doesn't have. He is read again when somebody asks for him.</summary>
    internal void PutAway(Account account)
    {
        Save(account);
        account.Told.Clear();
        _gone[account.Uid] = (account.Told, account.Pushes);
        _accounts.Remove(account.Uid);
    }

    /// <summary>Those who have asked to be deleted.</summary>
    internal IEnumerable<Account> FindLeaving() => ReadEverybody("hidden")
        .Where(player => Deletion.IsAsked(player.Record) && Peek(player.Uid) != null)
        .Select(player => Find(player.Uid)!);

    /// <summary>Nothing stays but the number, which is never given again. His devices are as good as new.</summary>
    internal void Delete(long uid)
    {
        _database.Together(() =>
        {
            _database.Run("INSERT INTO deleted (uid) VALUES (?1)", uid);
            foreach (var table in new[] { "players", "devices", "codes", "answers" })
            {
                _database.Run($"DELETE FROM {table} WHERE uid = ?1", uid);
            }
        });
        _accounts.Remove(uid);
        _gone.Remove(uid);
    }

    /// <summary>After deletions: nothing of anybody who is gone stays readable, and going back to a copy brings nobody back.</summary>
    internal void WipeDeleted(DateTimeOffset now)
    {
        _database.Compact();
        if (_file == null)
        {
            return;
        }

        var copy = new DataCopy(_file);
        if (!copy.Make(_database, now))
        {
            copy.Delete();
        }

        DataFile.DeleteDamaged(_file);
    }

    /// <summary>Writes what has changed, together with the command's answer; commands without effect cost nothing.</summary>
    internal void Save(Account account, Answer? answer = null)
    {
        if (account.Changes() is not var (state, hidden))
        {
            return;
        }

        _database.Together(() =>
        {
            _database.Run("UPDATE players SET state = ?1, hidden = ?2 WHERE uid = ?3", state, hidden, account.Uid);
            if (answer != null)
            {
                Save(account.Uid, answer);
            }
        });
        account.MarkSaved(state, hidden);
    }

    /// <summary>The answer to a command that said the same, in whatever run of the game that was.</summary>
    internal Answer? FindAnswer(Account account, string content) => ReadAnswers(
        "SELECT sq, said, content, reply, state_within FROM answers WHERE uid = ?1 AND content = ?2", account.Uid, content).FirstOrDefault();

    /// <summary>A new run of the game counts its commands from the beginning.</summary>
    internal void BeginRun(Account account)
    {
        _database.Together(() =>
        {
            _database.Run("DELETE FROM answers WHERE uid = ?1 AND content IS NULL", account.Uid);
            _database.Run("UPDATE answers SET sq = '' WHERE uid = ?1", account.Uid);
        });
        account.Answers.Clear();
    }

    public void Dispose() => _database.Dispose();

    /// <summary>Without those whose record has been damaged since the start.</summary>
    private IEnumerable<(long Uid, Amf Record)> ReadEverybody(string column) => _database
        .Read($"SELECT uid, {column} FROM players", static row => (Uid: row.GetInt64(0), Record: PlayerRecord.Read(row.GetFieldValue<byte[]>(1))))
        .Where(static player => player.Record != null)
        .Select(static player => (player.Uid, player.Record!));

    private void Save(long uid, Answer answer)
    {
        _database.Run(
            "INSERT INTO answers (uid, sq, said, content, reply, state_within) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            uid, answer.Sq, answer.Said, answer.Content, answer.Reply.Encode(), answer.StateWithin ? 1L : 0L);
        var (condition, most) = answer.Content == null ? ("IS NULL", RecentAnswers.Most) : ("IS NOT NULL", MostKnownByContent);
        _database.Run(
            $"""
            DELETE FROM answers WHERE uid = ?1 AND content {condition} AND id <=
                (SELECT id FROM answers WHERE uid = ?1 AND content {condition} ORDER BY id DESC LIMIT 1 OFFSET ?2)
            """,
            uid, (long)most);
    }

    private List<Answer> ReadAnswers(string statement, params ReadOnlySpan<object?> values) => _database.Read(
        statement,
        static row => new Answer(
            row.GetString(0), GetText(row, 1), GetText(row, 2), Amf.Decode(row.GetFieldValue<byte[]>(3)), row.GetBoolean(4)),
        values);

    private static string? GetText(SqliteDataReader row, int column) => row.IsDBNull(column) ? null : row.GetString(column);
}
