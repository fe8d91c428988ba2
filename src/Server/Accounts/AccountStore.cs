using Kesh.Core.Amf3;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Accounts;

/// <summary>
/// The players' data. A command's changes and its answer are saved in one transaction, because the process may be
/// killed at any moment. Only one thread may use the data at a time.
/// </summary>
public sealed class AccountStore : IDisposable
{
    /// <summary>Smallest id of a player. Smaller ids belong to bots and made-up rivals.</summary>
    private const long FirstUid = 1000;

    /// <summary>
    /// Number of answers that are kept per player, for commands that games save on disk and for all others separately.
    /// A game never has nearly that many unanswered commands. With more, answers would make up most of the data file.
    /// </summary>
    private const int MaxAnswers = 100;

    /// <summary>
    /// Number of answers that are saved before older ones are deleted. Looking for these takes longer than saving one.
    /// </summary>
    private const int AnswersPerCleaning = 20;

    private readonly string? _file;
    private readonly Database _database;
    private readonly Dictionary<long, Account> _accounts = [];

    /// <summary>
    /// State numbers and latest events that this server has sent to players who have since been removed from memory. An
    /// entry also shows that the server has loaded the player before.
    /// </summary>
    private readonly Dictionary<long, (ToldStates Told, MissedPushes Pushes)> _gone = [];

    public AccountStore(string? file)
    {
        _file = file;
        _database = new Database(file);
        Ways = new AccountWays(_database);
        Lists = new SeasonLists(_database);
        try
        {
            if (file == null)
            {
                DataSteps.Take(_database);
            }
            else
            {
                EarlierData.Convert(_database, file);
            }

            _database.Run("INSERT INTO server (id) SELECT lower(hex(randomblob(16))) WHERE NOT EXISTS (SELECT 1 FROM server)");
            ServerId = _database.Get<string>("SELECT id FROM server")!;
        }
        catch
        {
            _database.Dispose();
            throw;
        }
    }

    /// <summary>The tables with what a player has. Deleting a player removes them from these.</summary>
    internal static IReadOnlyList<string> PlayerTables { get; } = ["players", "devices", "codes", "answers"];

    /// <summary>
    /// Lasting id of this server. Games keep a battle's result for the server on which the battle began.
    /// </summary>
    public string ServerId { get; }

    /// <summary>Finds players by their devices and sign-in codes.</summary>
    internal AccountWays Ways { get; }

    /// <summary>Final rankings of past seasons.</summary>
    internal SeasonLists Lists { get; }

    /// <summary>
    /// Returns the account of a device. A new device gets a new account, with the state that <paramref name="create"/>
    /// returns for its id.
    /// </summary>
    public Account FindOrCreate(string device, Func<long, Amf> create)
    {
        var known = Ways.FindPlayer(device);
        if (known != null && Find(known.Value) is { } account)
        {
            return account;
        }

        // If the record of the device's player was destroyed by damage, this player starts again with the same id. A
        // new player gets an id above those of all known players, including deleted ones. Ask each table for its own
        // highest id, because the database would read all players to find that of several tables.
        var uid = known ?? _database.Get<long>(
            """
            SELECT max(?1, 1 + coalesce(max(uid), 0)) FROM
                (SELECT max(uid) AS uid FROM players UNION ALL SELECT max(uid) FROM deleted
                UNION ALL SELECT max(uid) FROM devices UNION ALL SELECT max(uid) FROM codes)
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
    /// Repairs damaged records as far as the backups of the data allow. Called when a server starts, before players can
    /// log in.
    /// </summary>
    public void Repair()
    {
        if (_file != null)
        {
            DamagedPlayers.Repair(_database, _file);
        }
    }

    /// <summary>The accounts that are in memory.</summary>
    internal IReadOnlyCollection<Account> Present => _accounts.Values;

    /// <summary>Returns the players' states as they were last saved. Damaged ones are left out.</summary>
    internal IEnumerable<(long Uid, Amf State)> ReadAll() => ReadEverybody("state");

    /// <summary>
    /// Returns a player's state for reading only; null if there is no such player or the state is damaged.
    /// </summary>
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
        }

        return account;
    }

    /// <summary>Saves a player and removes them from memory. The account is loaded again when it is needed.</summary>
    internal void PutAway(Account account)
    {
        Save(account);
        account.Told.Clear();
        _gone[account.Uid] = (account.Told, account.Pushes);
        _accounts.Remove(account.Uid);
    }

    /// <summary>Returns the players who have asked to be deleted, except those with damaged records.</summary>
    internal IEnumerable<Account> FindLeaving() => ReadEverybody("hidden")
        .Where(player => Deletion.IsAsked(player.Record) && Peek(player.Uid) != null)
        .Select(player => Find(player.Uid)!);

    /// <summary>
    /// Deletes a player from the database, except for their places in past seasons. Their id is never used again, and
    /// their devices count as new.
    /// </summary>
    internal void Delete(long uid)
    {
        _database.Together(() =>
        {
            _database.Run("INSERT INTO deleted (uid) VALUES (?1)", uid);
            foreach (var table in PlayerTables)
            {
                _database.Run($"DELETE FROM {table} WHERE uid = ?1", uid);
            }
        });
        _accounts.Remove(uid);
        _gone.Remove(uid);
    }

    /// <summary>
    /// Removes deleted data that is still in the data file. <see cref="DataCopy.WipeDeleted"/> does the same for the
    /// files beside it.
    /// </summary>
    internal void WipeDeleted() => _database.Compact();

    /// <summary>
    /// Saves what has changed, together with the command's answer. If nothing has changed, the answer isn't saved
    /// either.
    /// </summary>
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
                AddAnswer(account, answer);
            }
        });
        account.MarkSaved(state, hidden);
    }

    /// <summary>Returns the saved answer to the command with this id; null if there is none.</summary>
    internal Answer? FindAnswer(Account account, string id) => _database.Read(
        "SELECT reply, state_within FROM answers WHERE uid = ?1 AND content = ?2",
        row => new Answer(id, Amf.Decode(row.GetFieldValue<byte[]>(0)), row.GetBoolean(1)),
        account.Uid, id).FirstOrDefault();

    public void Dispose() => _database.Dispose();

    /// <summary>Returns one column of all players' records. Damaged values are left out.</summary>
    private IEnumerable<(long Uid, Amf Record)> ReadEverybody(string column) => _database
        .Read($"SELECT uid, {column} FROM players", static row => (Uid: row.GetInt64(0), Record: PlayerRecord.Read(row.GetFieldValue<byte[]>(1))))
        .Where(static player => player.Record != null)
        .Select(static player => (player.Uid, player.Record!));

    private void AddAnswer(Account account, Answer answer)
    {
        _database.Run(
            "INSERT INTO answers (uid, sq, content, reply, state_within) VALUES (?1, '', ?2, ?3, ?4)",
            account.Uid, answer.Id, answer.Reply.Encode(), answer.StateWithin ? 1L : 0L);
        if (account.SavedAnswers++ % AnswersPerCleaning > 0)
        {
            return;
        }

        // Ids of commands that games save on disk have no blank. All others have one, or no id at all if an earlier
        // version has saved them. Search for the blank with instr, because LIKE ignores what follows a zero, and a game
        // can put one into its ids.
        _database.Run(
            """
            DELETE FROM answers WHERE id IN (
                SELECT id FROM (
                    SELECT id, row_number() OVER (PARTITION BY instr(coalesce(content, ' '), ' ') > 0 ORDER BY id DESC) AS place
                        FROM answers WHERE uid = ?1)
                    WHERE place > ?2)
            """,
            account.Uid, (long)MaxAnswers);
    }
}
