using Kesh.Content;
using Kesh.Content.Battle.Targeting;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Ui;

public sealed class RulePictureTests
{
    /// <summary>Number of rows on the player's half of the field. These rows come first.</summary>
    private const int OwnRows = 4;

    /// <summary>
    /// The plate behind a picture is blue if only one side changes, and blue and red if both do.
    /// </summary>
    [Fact]
    public void The_pictures_of_adventure_rules_show_whether_both_sides_change()
    {
        var storage = ServerContent.Load(Path.Combine(System.AppContext.BaseDirectory, "content"), "en");
        foreach (var rule in storage.AdventureModifiers.Values)
        {
            for (var rank = 0; rank < rule.Ranks.Count; rank++)
            {
                var sides = rule.Ranks[rank].Talents.SelectMany(id => GetRows(storage, id)).Select(static row => row < OwnRows).Distinct();
                var plate = sides.Count() > 1 ? "_both.svg" : "_own.svg";
                var picture = File.ReadAllText(AssetFolder.Path($"art/{rule.GetIcon(rank)}.svg"));
                Assert.True(picture.Contains(plate), $"{rule.Title}, rank {rank}: the picture needs {plate}");
            }
        }
    }

    /// <summary>Returns the rows whose units get a talent's buffs.</summary>
    private static IEnumerable<int> GetRows(Storage storage, int talent) => storage.CardTalents[talent].Conf.TargetFilter.Data switch
    {
        TargetFilters.RowsTargetFilterInfo filter => filter.Rows,
        TargetFilters.CellsTargetFilterInfo filter => filter.Cells.Select(static cell => cell.Data.Row),
        _ => [0, OwnRows],
    };
}
