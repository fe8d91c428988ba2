using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;

namespace Kesh.Client.Battle.Screens;

internal static class FightResultTitle
{
    /// <summary>Shows the result of a battle. If the player has left it, the title says only that.</summary>
    public static void TellResult(this Window window, FightResultType result, bool hasLeft)
    {
        _ = window.SetState(result switch
        {
            FightResultType.Victory => StateRole.Victory,
            FightResultType.Defeat => StateRole.Defeat,
            _ => StateRole.Draw,
        });
        if (hasLeft)
        {
            window.SetText(TextRole.Title, window.Storage.GetPhrase("Finish_left"));
        }
    }
}
