/*
 * Wraps developer requests as commands whose constructors only pass a command name and its fields
 * to the base class. Several share the name setUserData and differ in the field they fill, such as
 * cards, money or items. Where numeric ids map to values, DeveloperMaps.Map builds the field from
 * pairs.
 */
using System.Globalization;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

/// <param name="data">Link to the uploaded log.</param>
public sealed class SendLogsCommand(string data) : GameCommandBase("clientCommand", ("data", data));

/// <summary>
/// Each count is wrapped in an object of its own, unlike in SetItemsCommand: the pair (7, 3)
/// becomes key "7" with an object whose count is 3.
/// </summary>
public sealed class SetCardCommand(params (int CardId, int Count)[] cards) : GameCommandBase(
    "setUserData",
    ("cards", DeveloperMaps.Map(cards.Select(card => (card.CardId, new Amf { ["count"] = card.Count })))));

public sealed class SetCurrencyCommand(params (int MoneyId, int Amount)[] money)
    : GameCommandBase("setUserData", ("money", DeveloperMaps.Map(money)))
{
    /// <summary>
    /// Fills in the money ids: the arguments 10, 500, 30 become 10 of id 1, 500 of id 2 and 30 of
    /// id 3.
    /// </summary>
    public SetCurrencyCommand(int hard, int soft, int tokens)
        : this((1, hard), (2, soft), (3, tokens))
    {
    }
}

public sealed class SetItemsCommand(params (int ItemId, int Count)[] items)
    : GameCommandBase("setUserData", ("items", DeveloperMaps.Map(items)));

/// <summary>
/// A skill code that occurs twice makes ToDictionary throw, whereas the id maps of the other
/// commands let the later value win.
/// </summary>
public sealed class SetSkillCommand(params (string Code, int Value)[] skills) : GameCommandBase(
    "setUserData", ("skills", Amf.Parse(skills.ToDictionary(skill => skill.Code, skill => skill.Value))));

public sealed class SetCastleExperienceCommand(int castleExp)
    : GameCommandBase("setUserData", ("castleExp", castleExp));

public sealed class SetCastleLevelCommand(int castleLevel)
    : GameCommandBase("setUserData", ("castleLevel", castleLevel));

public sealed class BankChestsClearCommand()
    : GameCommandBase("setUserData", ("bankChests", Amf.NewArray()), ("quiet", Amf.Parse(true)));

public sealed class AddOfferCommand(int offerId) : GameCommandBase("debugOfferAdd", ("offerId", offerId));

public sealed class DebugPaymentCommand(int rateId, string platform)
    : GameCommandWithWaitingWindow("debugMakePayment", ("rateId", rateId), ("platform", platform));

public sealed class CompleteCareerQuestCommand() : GameCommandBase("completeCareerQuest");

public sealed class CompleteCareerStageCommand() : GameCommandBase("completeCareerStage");

/// <param name="stage">Number of the stage as developers type it, from 1. The server counts from 0.</param>
public sealed class SkipCareerToCommand(int stage) : GameCommandBase("skipCareerTo", ("stage", stage - 1));

internal static class DeveloperMaps
{
    /// <summary>Creates a map from ids to values. If an id occurs twice, the later value counts.</summary>
    public static Amf Map<T>(IEnumerable<(int Id, T Value)> entries)
    {
        var map = Amf.NewArray();
        foreach (var (id, value) in entries)
        {
            // Keys are text, and the invariant culture keeps them the same whatever the device's
            // language settings.
            map[id.ToString(CultureInfo.InvariantCulture)] = Amf.Parse(value);
        }

        return map;
    }
}
