using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Simulation.Field;

namespace Kesh.Ui.Tool;

/// <content>A picture of a fight with full back rows, because that is where the hud could cover units.</content>
internal sealed partial class BattleSheet
{
    /// <summary>Time until the reveal of the units is over, in seconds. They have hardly moved by then.</summary>
    private const float RevealSeconds = 2.9f;

    /// <summary>Tall units, one for each column.</summary>
    private static readonly string[] Tall = ["frog", "soup", "fiddler", "oven", "soup"];

    /// <summary>
    /// Ends the preparation, takes a picture of a fight between tall units in the back rows, and lists parts of the hud
    /// that cover them.
    /// </summary>
    private void TakeFight()
    {
        var (battle, players) = (Painted.Scene.Get<BattleContext>(), Painted.Scene.Get<BattleManager>().Players);
        players.ForEach(FillRow);

        // Replace the squads that the players still send, too.
        using (Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, _ => players.ForEach(FillRow)))
        {
            if (Hud.GetButton(ButtonRole.Fight)!.Button.Node.IsActive)
            {
                Touch(ButtonRole.Fight);
            }

            Painted.Game.Until(() => battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        }

        Take("the fight", RevealSeconds);
        TellCovered("the fight");
    }

    /// <summary>Lists the units that the hud covers.</summary>
    /// <param name="label">Label of the picture that shows them.</param>
    private void TellCovered(string label)
    {
        foreach (var fault in HudCheck.Find(Hud, Painted.Stage.Root, Painted.Scene.Get<Camera>()))
        {
            Console.WriteLine($"{label}: {fault}");
        }
    }

    /// <summary>
    /// Replaces a player's squad by a full back row. In co-op battles, the second partner's units are in the next row.
    /// </summary>
    private void FillRow(Player player) => Painted.Scene.Get<SharedState>().GetState(player)!.SquadInfo =
    [
        .. Tall.Select((name, col) => new SquadUnitInfo
        {
            UniqId = (player.PlayerId * Tall.Length) + col, OwnerId = player.PlayerId, Coords = new Coords(player.CoopOrder, col),
            CardUnitId = Storage.Cards.Values.First(card => card.TechnicalName == name).Id,
        }),
    ];
}
