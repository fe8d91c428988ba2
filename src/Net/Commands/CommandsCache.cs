using System.Globalization;
using System.Text;
using System.Text.Json.Nodes;
using Kesh.Runtime;

namespace Kesh.Net.Commands;

/// <summary>
/// Commands that are kept on the device from the moment they are queued until the server answers them, so that the
/// result of a fight outlives the game. They are sent again after the next login.
/// </summary>
/// <param name="settings">Where the device keeps them.</param>
/// <param name="restorers">For each class identity, how to make the command from what was kept.</param>
public sealed class CommandsCache(
    PersistentSettings settings, IReadOnlyDictionary<string, Func<JsonObject, CommandBase>> restorers)
{
    public const string CachedCommands = "EsrvManager.CachedCommand";

    private readonly List<CommandBase> _commands = [];
    private bool _isLoaded;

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

    public bool HasCachedCommand() => settings.HasKey(CachedCommands);

    /// <summary>New commands from what is kept. An entry that can't be read is left out.</summary>
    public List<CommandBase> LoadCommands()
    {
        var commands = new List<CommandBase>();
        foreach (var entry in settings.GetString(CachedCommands).Split('|', StringSplitOptions.RemoveEmptyEntries))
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
        settings.SetString(CachedCommands, string.Join('|', entries));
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
        settings.DeleteKey(CachedCommands);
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

    private static string Describe(ICachedCommand command)
    {
        var json = command.ToCache();
        json["Rc"] = ((CommandBase)command).Rc;
        json["StartSendingTime"] = ((CommandBase)command).StartSendingTime;
        return json.ToJsonString();
    }
}
