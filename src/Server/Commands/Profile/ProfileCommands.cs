using Kesh.Core.Amf3;
using Kesh.Server.Game;

namespace Kesh.Server.Commands.Profile;

/// <summary>The player's name, settings, tutorial and notes that the game keeps for itself.</summary>
internal static class ProfileCommands
{
    private const int LongestName = 24;

    /// <summary>All notes travel with every login, in one message.</summary>
    private const int LongestValues = 50_000;

    public static void Register(CommandTable table)
    {
        table.Add("setUserSettings", SetUserSettings);
        table.Add("setTutorialPhase", SetTutorialPhase);
        table.Add("setValue", SetValue);
    }

    private static void SetUserSettings(Call call)
    {
        call.State["isMusicOn"] = call.Request.GetInt("isMusicOn");
        call.State["isSoundOn"] = call.Request.GetInt("isSoundOn");

        // Other players see the name: it must not bring markup to their screens.
        var name = string.Concat(
            call.Request.GetString("name").Where(c => !char.IsControl(c) && c is not ('<' or '>')));
        if (name.Length <= LongestName && name.Any(char.IsLetterOrDigit))
        {
            call.State["name"] = name;
        }
    }

    private static void SetTutorialPhase(Call call) =>
        call.State["tutorialPhaseIndex"] = Math.Max(0, call.Request.GetInt("tutorialPhaseIndex"));

    private static void SetValue(Call call)
    {
        var (key, value) = (call.Request.GetString("key"), call.Request.GetString("value"));
        var values = call.State["values"];
        var length = values.Content
            .Where(entry => entry.Key != key)
            .Sum(entry => entry.Key.Length + entry.Value.StringValue().Length);
        if (key.Length == 0 || length + key.Length + value.Length > LongestValues)
        {
            throw new Refusal("WRONG_VALUE");
        }

        values[key] = value;
    }
}
