/*
 * Builds the statistics rows of each deck card at each of its levels inside a preview of the card
 * screen, in two languages, and looks for overlaps and text faults. StatsContainer fills the rows
 * from the variables of the current and the next level. Faults gather in a set and are asserted
 * once at the end, so a single run reports all of them without repeats.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Core.Formulas;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Testing;

namespace Kesh.Client.Tests.Meta;

/// <summary>Fills the statistics in a card's window with the numbers of all cards at all levels.</summary>
public sealed class CardRowTests
{
    [Theory]
    [InlineData("en")]
    [InlineData("ru")]
    public void The_names_and_numbers_of_all_statistics_fit_side_by_side(string language)
    {
        var content = Path.Combine(System.AppContext.BaseDirectory, "content");
        var storage = ServerContent.Load(content, language);
        var formulas = new FormulaManager();
        formulas.SetStorage(storage);
        using var log = new CapturedLog();
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 562, 1000);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), content, language);
        var rows = preview.Show("cards/card")!.GetContainer(ContainerRole.Stats)!;
        var stats = new StatsContainer(storage, formulas);
        var faults = new HashSet<string>();
        foreach (var card in storage.Cards.Values.Where(static card => card.ShowInDeck))
        {
            // Levels count from zero, so a rarity with 3 upgrades is checked at levels 0 to 3, and
            // just level 3 is drawn without an upgrade.
            for (var level = 0; level <= card.Rarity!.Upgrades.Count; level++)
            {
                // The same container and statistics serve all cards, so without clearing both,
                // rows of the previous level would be checked again.
                rows.Clear();
                stats.Clear();
                stats.AddCardStats(
                    card, level, canUpgrade: level < card.Rarity.Upgrades.Count, rows, StatVarCreator.CreateVars(card, level),
                    StatVarCreator.CreateVars(card, level + 1));
                loop.Step(0);
                faults.UnionWith(OverlapCheck.Find(rows.Root).Select(static overlap => $"{overlap}").Concat(TextCheck.Find(rows.Root)));
            }
        }

        Assert.True(faults.Count == 0, string.Join("\n", faults));
    }
}
