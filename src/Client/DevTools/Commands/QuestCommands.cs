/*
 * Registers console commands for the career and for offers. The career commands send a request and
 * leave the result to the server, with only the stage number checked beforehand. AddOffer goes
 * further: it waits until the offer shows up in UserInfo and then opens its screen.
 */
using Kesh.Client.DevTools.Terminal;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands that move the player through the stages of the first challenge, the "career", and give offers.
/// </summary>
internal static class QuestCommands
{
    public static void Register()
    {
        Add("complete_career_quest", "complete_career_quest", static () => new CompleteCareerQuestCommand().Ask());
        Add("complete_stage", "complete_stage", static () => new CompleteCareerStageCommand().Ask());
        Add("skip_stage_to", "skip career stage to", SkipStage);
        Add("add_offer_by_id", "add offer by id", AddOffer);

        static void Add(string name, string help, Delegate handler) =>
            ConsoleCommands.Add(name, help, handler, ConsoleCategory.Common, ConsoleSection.Profile);
    }

    /// <param name="stage">
    /// Number of the stage, counted from 1. The number after the last stage ends the career.
    /// </param>
    private static Task SkipStage(int stage)
    {
        // Takes the first entry of Challenges as the career, so it depends on the order there.
        // With 5 stages, 1 to 6 are accepted, and 6 ends the career.
        var stages = ConsoleCommands.Get<Storage>().Challenges.Values.First().Stages.Count;
        return stage >= 1 && stage <= stages + 1
            ? new SkipCareerToCommand(stage).Ask()
            : throw new CommandRefused($"The career has {stages} stages");
    }

    private static async Task AddOffer(int offerId)
    {
        if (!ConsoleCommands.Get<Storage>().Offers.ContainsKey(offerId))
        {
            throw new CommandRefused($"There is no offer {offerId}");
        }

        await new AddOfferCommand(offerId).Ask();
        var user = ConsoleCommands.Get<UserInfo>();
        // The reply to the command doesn't hand over the offer, so this waits until it appears in
        // the player's data. WaitShortly gives up without an error, which is why the lookup below
        // decides whether the offer has come.
        await Core.Time.Waits.WaitForCondition(() => user.Offers.ContainsKey(offerId)).WaitShortly();
        if (!user.Offers.TryGetValue(offerId, out var offer))
        {
            throw new CommandRefused($"The server adds no offer {offerId}");
        }

        // The log window and the selector are closed before the offer's screen opens, and
        // OffersUpdated is raised first so that its subscribers know of the new offer by then.
        LogWindow.Hide();
        ScreenType.CommonSelector.Close();
        Streams.Raise(UiEvent.OffersUpdated);
        ScreenCommands.OpenHere(offer.GetOfferScreenType(), offer);
    }
}
