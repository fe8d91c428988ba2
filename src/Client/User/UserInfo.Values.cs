using System.Globalization;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Time;

namespace Kesh.Client.User;

/// <content>Values that are stored on the server, so that they follow the player from device to device.</content>
public sealed partial class UserInfo
{
    /// <summary>
    /// Stores a value on the server. <see cref="KeyValue"/> contains it once the server has confirmed it.
    /// </summary>
    public void SetValue(string key, string value) =>
        new SetValueCommand(key, value) { OnSuccess = _ => KeyValue[key] = value }.Send();

    /// <param name="values">All stored values. Values that are missing here are removed.</param>
    public void UpdateKeyValue(Amf values)
    {
        var stale = KeyValue.Keys.ToHashSet();
        foreach (var (key, value) in values.Content)
        {
            stale.Remove(key);
            var text = value.StringValue();
            if (!KeyValue.TryGetValue(key, out var known) || known != text)
            {
                KeyValue[key] = text;
            }
        }

        foreach (var key in stale)
        {
            KeyValue.Remove(key);
        }

        UpdateAccountDeletionTime();
    }

    public void UpdateAccountDeletionTime()
    {
        var isAsked = KeyValue.TryGetValue(ACCOUNT_DELETE_START_KEY, out var text)
            && long.TryParse(text, CultureInfo.InvariantCulture, out var start) && start is > 0 and < int.MaxValue;
        AccountDeletionTime = isAsked
            ? DateTimeUtils.CreateFromUnixTime(long.Parse(text!, CultureInfo.InvariantCulture) + Storage.Settings.AccountDeletionTime)
            : DateTime.MinValue;
    }
}
