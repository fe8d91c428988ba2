using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The latest login key of each of a player's devices. These keys don't let a game in. They only show that a game with
/// an old key is the player's own, even after a restart of the server.
/// </summary>
/// <remarks>Devices and keys are saved as hashes, because a device's id is enough to log in.</remarks>
internal static class DeviceKeys
{
    /// <summary>Maximum number of devices. With more, the one that logged in longest ago is forgotten.</summary>
    private const int Most = 20;

    private const string Part = "deviceKeys";

    public static void Note(Account account, string device, string key)
    {
        if (!account.Hidden.ContainsKey(Part))
        {
            account.Hidden[Part] = Amf.NewArray();
        }

        var keys = account.Hidden[Part];
        keys.Unset(Hash(device));
        keys[Hash(device)] = Hash(key);
        if (keys.AssocSize() > Most)
        {
            keys.Unset(keys.Content.Keys.First());
        }
    }

    public static void Forget(Account account, IEnumerable<string> devices)
    {
        if (account.Hidden.ContainsKey(Part))
        {
            foreach (var device in devices)
            {
                account.Hidden[Part].Unset(Hash(device));
            }
        }
    }

    public static bool Contains(Account account, string key) =>
        account.Hidden.ContainsKey(Part) && account.Hidden[Part] is var keys && keys.Content.Keys.Any(device => keys.GetString(device) == Hash(key));

    private static string Hash(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)));
}
