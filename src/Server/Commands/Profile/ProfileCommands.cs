using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Quests;

namespace Kesh.Server.Commands.Profile;

/// <summary>
/// Changes the player's name, avatar, settings and tutorial phase, and values that the game stores for itself. Also
/// returns the profiles of other players.
/// </summary>
internal sealed class ProfileCommands(Storage storage, Func<long, Amf?>? describe)
{
    /// <summary>
    /// Maximum length of all stored values and their keys together, in characters. They are sent in one message when
    /// the game starts.
    /// </summary>
    private const int LongestValues = 50_000;

    public void Register(CommandTable table)
    {
        table.Add("setUserSettings", SetUserSettings);
        table.Add("getUserInfo", TellOfSomebody);

        // Games save this command on disk until it is answered. It still doesn't need AddKept, because carrying it out
        // again changes nothing.
        table.Add("setTutorialPhase", SetTutorialPhase);
        table.Add("tutorialStepComplete", call => Quests(call).Count(new TutorialStep(call.Request.GetString("name"))));
        table.Add("setValue", SetValue);
        table.Add("appRateShow", call => CountQuestion(call.State, call.Now));
        table.Add("appRateSet", call => call.State["appRate"] = call.Request.GetInt("value"));
        table.Add("avatarSet", call => SetPart(call, "avatarId", "avatars", storage.Avatars));
        table.Add("avatarFrameSet", call => SetPart(call, "avatarFrameId", "avatarFrames", storage.AvatarFrames));
    }

    private QuestBook Quests(Call call) => new(new Player(call.State, storage), storage);

    private void TellOfSomebody(Call call)
    {
        var known = describe?.Invoke(call.Request.GetLong("userId")) ?? throw new Refusal("NO_PLAYER");
        foreach (var (key, value) in known.Content)
        {
            call.Data[key] = value;
        }
    }

    private static void SetUserSettings(Call call)
    {
        call.State["isMusicOn"] = call.Request.GetInt("isMusicOn");
        call.State["isSoundOn"] = call.Request.GetInt("isSoundOn");
        call.State["name"] = PlayerName.Fit(call.Request.GetString("name")) ?? throw new Refusal("WRONG_NAME");
        call.GameKnows("isMusicOn", "isSoundOn");
    }

    /// <summary>
    /// Sets the tutorial phase. It never goes back, because the player may have got further on another device.
    /// </summary>
    private void SetTutorialPhase(Call call)
    {
        call.State["tutorialPhaseIndex"] = Math.Max(call.State.GetInt("tutorialPhaseIndex"), call.Request.GetInt("tutorialPhaseIndex"));
        call.GameKnows("tutorialPhaseIndex");
        Quests(call).Count();
    }

    /// <summary>Notes that the game has asked for the player's opinion, so that it doesn't ask too often.</summary>
    private static void CountQuestion(Amf state, DateTimeOffset now)
    {
        state["appRateTime"] = (double)now.ToUnixTimeSeconds();
        state["appRateShown"] = state.GetInt("appRateShown") + 1;
    }

    /// <summary>
    /// Selects an avatar or a frame. The previous choice is saved, because the game returns to it when the new one
    /// expires.
    /// </summary>
    private static void SetPart<T>(Call call, string key, string owned, IReadOnlyDictionary<int, T> parts)
        where T : IAvatarPart
    {
        var id = call.Request.GetInt(key);
        var until = call.State.ContainsKey(owned) && call.State[owned].ContainsKey($"{id}")
            ? call.State[owned][$"{id}"].GetDouble("expireAt")
            : -1;
        var isOwned = until is 0 || until > call.Now.ToUnixTimeSeconds();
        if (!parts.TryGetValue(id, out var part) || !(part.IsBase || isOwned))
        {
            throw new Refusal("WRONG_AVATAR");
        }

        call.State["last" + char.ToUpperInvariant(key[0]) + key[1..]] = call.State.GetInt(key);
        call.State[key] = id;
    }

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

        // Set every value except the note about the player's deletion, which only the server itself may change.
        if (key != Deletion.Note)
        {
            values[key] = value;
        }

        // The game stores the value itself when the reply comes. All values together are too long to be sent back each
        // time.
        call.GameKnows("values");
    }
}
