using Kesh.Client.Foundation.Debugging;
using R3;
using System.Globalization;
using System.Reflection;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that set switches.</summary>
internal static class SwitchCommands
{
    private static readonly PropertyInfo[] Switches = typeof(Tweaks).GetProperties(BindingFlags.Public | BindingFlags.Instance);

    public static void Register()
    {
        ConsoleCommands.Add("tweak", "set any switch", Set);
        ConsoleCommands.Add(
            "disable_debug_info", "Disable debug info", static () => ConsoleCommands.Get<Tweaks>().DisableDebugInfo = true);
    }

    /// <param name="name">A property of <see cref="Tweaks"/>, in whatever case.</param>
    /// <param name="value">A number; for switches 0 or 1.</param>
    private static void Set(string name, float value)
    {
        var tweaks = ConsoleCommands.Get<Tweaks>();
        var property = Array.Find(Switches, found => found.Name.Equals(name, StringComparison.OrdinalIgnoreCase))
            ?? throw new ArgumentException($"There is no switch \"{name}\", only {string.Join(", ", Switches.Select(static known => known.Name))}");
        if (property.GetValue(tweaks) is ReactiveProperty<bool> reactive)
        {
            reactive.Value = value != 0f;
        }
        else
        {
            property.SetValue(tweaks, property.PropertyType == typeof(bool)
                ? value != 0f
                : Convert.ChangeType(value, property.PropertyType, CultureInfo.InvariantCulture));
        }
    }
}
