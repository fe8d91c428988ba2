using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;

namespace Kesh.Client.Battle.Screens;

internal static class FightResultTitle
{
    /// <summary>Who has left is told just that, whatever became of the others.</summary>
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
