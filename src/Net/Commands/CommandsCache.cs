using System.Globalization;
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Runtime;

namespace Kesh.Net.Commands;

/// <summary>
/// Commands that are kept on the device from the moment they are queued until the server answers them, so that the
/// result of a fight outlives the game. They are sent again after the next login. Several windows of one player share the
/// settings, and each has a list of its own there; a start takes over those whose window is gone.
/// </summary>
/// <param name="settings">Where the device keeps them.</param>
/// <param name="restorers">For each class identity, how to make the command from what was kept.</param>
/// <param name="owner">The mark of the process whose list this is; this one's unless given.</param>
public sealed class CommandsCache(
    PersistentSettings settings, IReadOnlyDictionary<string, Func<JsonObject, CommandBase>> restorers, string? owner = null)
{
    /// <summary>Begins the key of each list. Earlier versions had one for all, with nothing behind it.</summary>
    public const string CachedCommands = "EsrvManager.CachedCommand";

    private readonly string _key = $"{CachedCommands}.{owner ?? ProcessMark.Own}";
    private readonly List<CommandBase> _commands = [];
    private bool _isLoaded;
    private bool _hasTakenOver;

    /// <summary>Gets the commands whose kept copies are about to be sent: they must not be sent twice.</summary>
    internal Action<IReadOnlyCollection<CommandBase>>? BeforeResend { get; set; }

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

    public bool HasCachedCommand()
    {
        TakeOver();
        return settings.HasKey(_key);
    }

    /// <summary>New commands from what is kept. An entry that can't be read is left out.</summary>
    public List<CommandBase> LoadCommands()
    {
        TakeOver();
        var commands = new List<CommandBase>();
        foreach (var entry in settings.GetString(_key).Split('|', StringSplitOptions.RemoveEmptyEntries))
        {
            try
            {
                // Earlier games didn't keep the player's number.
                var parts = entry.Split(';');
                var json = Encoding.UTF8.GetString(Convert.FromBase64String(parts[1]));
                var command = restorers[parts[0]](JsonNode.Parse(json)!.AsObject());
                command.PlayerId = parts.Length > 2 ? long.Parse(parts[2], CultureInfo.InvariantCulture) : 0;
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
        var entries = Commands.Cast<ICachedCommand>().Select(command =>
            string.Create(CultureInfo.InvariantCulture, $"{command.ClassIdentity};{Convert.ToBase64String(Encoding.UTF8.GetBytes(Describe(command)))};{((CommandBase)command).PlayerId}"));
        settings.SetString(_key, string.Join('|', entries));
        settings.Save();
    }

    /// <summary>Removes this very object, if it is there.</summary>
    public void Remove(CommandBase command)
    {
        if (!command.NeedCaching || !Commands.Remove(command))
        {
            return;
        }

        if (_commands.Count == 0)
        {
            Clear();
        }
        else
        {
            Save();
        }
    }

    /// <summary>Somebody else plays now: what the device keeps for others would be booked for him.</summary>
    public void DropOthers(long playerId)
    {
        if (Commands.RemoveAll(command => command.IsOfAnother(playerId)) == 0)
        {
            return;
        }

        Log.Info("#esrv# Kept commands of another player are dropped");
        if (_commands.Count == 0)
        {
            Clear();
        }
        else
        {
            Save();
        }
    }

    public void Clear()
    {
        _isLoaded = true;
        _commands.Clear();
        settings.DeleteKey(_key);
        settings.Save();
    }

    /// <summary>
    /// Sends what is kept. Ends when all are answered, whatever the answers, and fails as soon as one isn't answered
    /// in time. What is kept stays until <see cref="Clear"/>.
    /// </summary>
    public Task SendCommands()
    {
        BeforeResend?.Invoke(Commands);
        var commands = LoadCommands();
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
    /// What windows left that are gone now. Should two starts take the same at once, the server answers the second like the
    /// first.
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

    private static string Describe(ICachedCommand command)
    {
        var json = command.ToCache();
        json["Rc"] = ((CommandBase)command).Rc;
        json["StartSendingTime"] = ((CommandBase)command).StartSendingTime;
        return json.ToJsonString();
    }
}
