/*
 * Registers two console commands that replay reward animations on an emitter that is already on
 * the stage. Both go through Find, which checks the currency name, searches the scene tree for a
 * RewardEmitter and sets its currency before the test runs.
 */
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.User.Rewards;
using Kesh.Engine.Tree;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands that test the animations in which rewards fly across the window. Their settings are in
/// <c>assets/facts/Emitter*.json</c>.
/// </summary>
internal static class FlyOutCommands
{
    public static void Register()
    {
        // Find runs before the amount is checked, so with a wrong currency and an amount of 0 the
        // message is about the currency.
        ConsoleCommands.Add(
            "fly_out", "so much of a currency (gold, gems …) flies from a reward that shows", static (string currency, int amount) =>
                Find(currency).RunToAnchorTest(amount > 0 ? amount : throw new CommandRefused($"{amount} is nothing that could fly")),
            ConsoleCategory.Screens, ConsoleSection.Reward);
        ConsoleCommands.Add(
            "fly_out_in_place", "a currency bursts out of a reward that shows, and stays there", static (string currency) =>
                Find(currency).RunInPlaceTest(),
            ConsoleCategory.Screens, ConsoleSection.Reward);
    }

    private static RewardEmitter Find(string currency)
    {
        // TryParse also accepts numbers, so "999" would parse without naming a currency; IsDefined
        // rejects that. Unknown is defined and needs its own test.
        if (!Enum.TryParse<CurrencyType>(currency, ignoreCase: true, out var type) || !Enum.IsDefined(type) || type == CurrencyType.Unknown)
        {
            throw new CommandRefused($"There is no currency \"{currency}\": {string.Join(", ", Enum.GetNames<CurrencyType>().Skip(1))}");
        }

        var emitter = ConsoleCommands.Get<Stage>().Root.GetInChildren<RewardEmitter>()
            ?? throw new CommandRefused("No reward shows here that could fly");
        emitter.CurrencyType = type;
        return emitter;
    }
}
