/*
 * Loads the English content once and gathers the icon and target of quests, challenge tasks and
 * adventure stages into Errands, which both tests read. One test groups the errands by icon and
 * fails if a group mixes kinds; the other compares the icon with the picture of the card that the
 * errand names. GetKind asks GetCard first, so errands about the same card are one kind whatever
 * type of target they have.
 */
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Records;

/// <summary>Players should recognise quests and tasks by their pictures, without reading.</summary>
public sealed class ErrandPictureTests
{
    private static readonly Storage All = ServerContent.Load(Path.Combine(System.AppContext.BaseDirectory, "content"), "en");

    /// <summary>
    /// Static fields are initialised in the order they are written, so this must stay below All. An
    /// adventure task adds one entry for each stage under the same icon, so its stages must agree
    /// in kind.
    /// </summary>
    private static readonly (string Icon, TargetQuests Target)[] Errands =
    [
        .. All.Quests.Values.Select(static quest => (quest.Icon, quest.Target)),
        .. All.ChallengeTasks.Values.Select(static task => (task.Icon, task.Target)),
        .. All.AdventureTasks.Values.SelectMany(static task => task.Stages.Select(stage => (task.Icon, stage.Target))),
    ];

    [Fact]
    public void No_picture_stands_for_two_kinds_of_errands()
    {
        // Repeated kinds are dropped before counting. Two money errands with one currency may
        // share an icon, while two with different currency codes are reported.
        var shared = Errands.GroupBy(static errand => errand.Icon, static errand => GetKind(errand.Target)).Where(static kinds => kinds.Distinct().Count() > 1);
        Assert.Empty(shared.Select(static kinds => $"{kinds.Key}: {string.Join(", ", kinds.Distinct())}"));
    }

    [Fact]
    public void An_errand_about_a_card_shows_the_card()
    {
        var errands = Errands.Where(static errand => GetCard(errand.Target) != null).ToList();
        // Assert.All passes on an empty list, so without this line the test could succeed without
        // checking a single errand.
        Assert.NotEmpty(errands);
        Assert.All(errands, static errand => Assert.True(
            GetCard(errand.Target)!.AvatarSq == errand.Icon,
            $"An errand about {GetCard(errand.Target)!.Title} has the icon {errand.Icon}. Give it {GetCard(errand.Target)!.AvatarSq}"));
    }

    /// <summary>
    /// Gives null for other types of target and also when CardId itself is null. In the second case
    /// GetKind goes on to describe the errand by its rarity.
    /// </summary>
    private static Cards? GetCard(TargetQuests target) => target.Data switch
    {
        TargetQuests.StructHaveCardInFight fight => fight.CardId,
        TargetQuests.StructCardLevel level => level.CardId,
        _ => null,
    };

    /// <summary>Returns what the errand asks for, without the amount.</summary>
    private static string GetKind(TargetQuests target) => target.Data switch
    {
        _ when GetCard(target) is { } card => card.AvatarSq,
        TargetQuests.StructHaveCardInFight fight => $"{target.TargetTypesType} {fight.CardRarity?.Rarity}",
        TargetQuests.StructCardLevel level => $"{target.TargetTypesType} {level.Rarity?.Rarity}",
        TargetQuests.StructMoney money => $"{target.TargetTypesType} {money.ObjectId?.Code}",
        TargetQuests.StructFightWin win => $"{target.TargetTypesType} {win.ObjectId}",
        TargetQuests.StructQuestAll => "errands",
        _ => $"{target.TargetTypesType}",
    };
}
