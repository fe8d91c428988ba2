/*
 * Keeps the latest player's id and registration time in the settings, but the login time in memory
 * only. SetUser updates them, and getCurrentUser returns a shared object that reads them when
 * asked, or null while no id is saved.
 */
using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>Remembers who has played on this phone most recently.</summary>
internal sealed class PhoneUsers(PersistentSettings settings)
{
    private const string UserId = "userId";
    private const string RegisterTime = "registerTime";
    /// <summary>
    /// In Unix seconds; 0 until setUserId is called in this run, even if a player is saved.
    /// </summary>
    private long _loginTime;

    public IJavaObject Service => field ??= new JavaObject("TOLVUsers")
    {
        ["setUserId"] = args =>
        {
            SetUser((string)args[0]!);
            return null;
        },
        ["generateUserIdentifier"] = static _ => Guid.NewGuid().ToString("N"),
        ["getCurrentUser"] = _ => settings.HasKey(UserId) ? User : null,
    };

    private IJavaObject User => field ??= new JavaObject("TOLVUser")
    {
        ["objectForKey"] = args => settings.GetString((string)args[0]!),
        ["registerTime"] = _ => long.TryParse(settings.GetString(RegisterTime), out var time) ? time : 0L,
        ["loginTime"] = _ => _loginTime,
    };

    private void SetUser(string id)
    {
        _loginTime = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        // The same id keeps its registration time; a different one overwrites it.
        if (settings.GetString(UserId) != id)
        {
            settings.SetString(UserId, id);
            settings.SetString(RegisterTime, $"{_loginTime}");
            settings.Save();
        }
    }
}
