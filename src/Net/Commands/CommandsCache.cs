using System.Globalization;
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net.Commands;

/// <summary>
/// Saves each <see cref="ICachedCommand"/> on the device from the moment it is queued until the server answers it.
/// Otherwise a battle's result, for example, could be lost when the game ends.
/// </summary>
/// <param name="settings">Where the lists of commands are saved.</param>
/// <param name="restorers">Functions that restore a saved command, by the command's class identity.</param>
/// <param name="owner">Identifies the process that owns the list; null for the current process.</param>
/// <remarks>
/// A player may run the game several times at once. Each process has its own list in the shared settings, and a new
/// process takes over the lists of those that have ended. The list may also contain commands of other players and
/// servers. They stay there until their player logs in to their server again.
/// </remarks>
public sealed class CommandsCache(
    PersistentSettings settings, IReadOnlyDictionary<string, Func<JsonObject, CommandBase>> restorers, string? owner = null)
{
    /// <summary>
    /// Start of the settings key under which each process saves its list. Earlier versions had a single list with
    /// exactly this key.
    /// </summary>
    public const string CachedCommands = "EsrvManager.CachedCommand";

    private readonly string _key = $"{CachedCommands}.{owner ?? ProcessMark.Own}";
    private readonly List<CommandBase> _commands = [];
    private bool _isLoaded;
    private bool _hasTakenOver;

    /// <summary>
    /// Called before the saved commands are sent again. The receiver removes the same commands from its own queue, so
    /// that none is sent twice.
    /// </summary>
    internal Action<IReadOnlyCollection<CommandBase>>? BeforeResend { get; set; }

    /// <summary>
    /// The current login. Only commands for its player and server are sent. Until the first login, all commands count.
    /// </summary>
    internal Session? Session { get; set; }

    private List<CommandBase> Commands
    {
        get
        {
            if (!_isLoaded)
            {
                _isLoaded = true;
                _commands.AddRange(LoadCommands());
            }

            return _commands;
        }
    }

    /// <summary>Whether the player who is logged in has saved commands for this server.</summary>
    public bool HasCachedCommand() => Commands.Exists(IsCurrent);

    /// <summary>
    /// Restores the saved commands of all players and servers. Entries that can't be read are skipped.
    /// </summary>
    public List<CommandBase> LoadCommands()
    {
        TakeOver();
        var commands = new List<CommandBase>();
        foreach (var entry in settings.GetString(_key).Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            try
            {
                // Earlier versions didn't save the server's id, and the first ones didn't save the player's id either.
                var parts = entry.Split(';');
                var json = Encoding.UTF8.GetString(Convert.FromBase64String(parts[1]));
                var command = restorers[parts[0]](JsonNode.Parse(json)!.AsObject());
                command.PlayerId = parts.Length > 2 ? long.Parse(parts[2], CultureInfo.InvariantCulture) : 0;
                command.ServerId = parts.Length > 3 ? parts[3] : "";
                commands.Add(command);
            }
            catch (Exception error)
            {
                Log.Error($"#esrv# A kept command can't be read: {error.Message}");
            }
        }

        return commands;
    }

    public void Add(CommandBase command)
    {
        Commands.Add(command);
        Save();
        command.Kept = settings.Saved;
    }

    public void Save()
    {
        if (Commands.Count == 0)
        {
            settings.DeleteKey(_key);
        }
        else
        {
            settings.SetString(_key, string.Join('|', Commands.Select(Describe)));
        }

        settings.Save();
    }

    /// <summary>Removes this command object if it is in the list. Other copies of the same command stay.</summary>
    public void Remove(CommandBase command)
    {
        if (command.NeedCaching && Commands.Remove(command))
        {
            Save();
        }
    }

    /// <summary>Removes the commands that <see cref="SendCommands"/> sends.</summary>
    public void Clear()
    {
        Commands.RemoveAll(IsCurrent);
        Save();
    }

    /// <summary>
    /// Sends the saved commands that belong to the current player and server. The task ends when all of them are
    /// answered, even if some are refused, and fails as soon as one isn't answered in time. The commands stay saved
    /// until <see cref="Clear"/> is called.
    /// </summary>
    public Task SendCommands()
    {
        BeforeResend?.Invoke(Commands);
        var commands = LoadCommands().FindAll(IsCurrent);
        var done = new TaskCompletionSource();
        var left = commands.Count;
        if (left == 0)
        {
            done.SetResult();
        }

        foreach (var command in commands)
        {
            command.OnSuccess = _ => Answered();
            command.OnError = _ => Answered();
            command.OnTransportError = error => done.TrySetException(new TimeoutException(error));
            command.SendWithoutCache();
        }

        return done.Task;

        void Answered()
        {
            if (--left == 0)
            {
                done.TrySetResult();
            }
        }
    }

    /// <summary>
    /// Moves the saved commands of processes that have ended into this process's list. If two processes do this at
    /// once, both may send the same commands, but the server recognises repeated battle results.
    /// </summary>
    private void TakeOver()
    {
        if (_hasTakenOver)
        {
            return;
        }

        _hasTakenOver = true;
        var orphans = settings.FindKeys(CachedCommands)
            .Where(key => key != _key && !ProcessMark.IsAlive(key[CachedCommands.Length..].TrimStart('.')))
            .ToList();
        if (orphans.Count > 0)
        {
            settings.SetString(_key, string.Join('|', orphans.Append(_key).Select(key => settings.GetString(key)).Where(list => list.Length > 0)));
            orphans.ForEach(settings.DeleteKey);
            settings.Save();
        }
    }

    private static string Describe(CommandBase command)
    {
        var saved = (ICachedCommand)command;
        var json = saved.ToCache();
        json["Rc"] = command.Rc;
        json["StartSendingTime"] = command.StartSendingTime;
        var content = Convert.ToBase64String(Encoding.UTF8.GetBytes(json.ToJsonString()));
        return string.Create(CultureInfo.InvariantCulture, $"{saved.ClassIdentity};{content};{command.PlayerId};{command.ServerId}");
    }

    private bool IsCurrent(CommandBase command) => Session == null || !command.IsOfAnother(Session);
}
