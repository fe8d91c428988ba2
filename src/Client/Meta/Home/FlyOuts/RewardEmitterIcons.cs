/*
 * Supplies the shared template path and the picture per currency from which EmitterBase.GetIcon
 * builds a flying icon.
 */
using Kesh.Client.User.Rewards;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>The icons of currencies that fly out of rewards.</summary>
public static class RewardEmitterIcons
{
    /// <summary>Path of the template for one icon.</summary>
    public const string Template = "home/flying-icon";

    private static readonly Dictionary<CurrencyType, string> Icons = new()
    {
        [CurrencyType.Gems] = "icons/gem",
        [CurrencyType.Gold] = "icons/coin",
        [CurrencyType.Rating] = "icons/spoon",
        [CurrencyType.Token] = "icons/token",
        [CurrencyType.EventPoints] = "icons/anise",
        [CurrencyType.DoubleToken] = "icons/double-token",
        [CurrencyType.CastleExperience] = "icons/experience",
        [CurrencyType.Keys] = "icons/key",
    };

    public static string? GetIcon(CurrencyType type)
    {
        if (Icons.TryGetValue(type, out var icon))
        {
            return icon;
        }

        // A currency without an entry isn't fatal: EmitterBase.GetIcon skips setting the picture
        // but still returns the icon, so it flies and the amount counts up as usual.
        Log.Error($"Can't find an icon for type {type}");
        return null;
    }
}
