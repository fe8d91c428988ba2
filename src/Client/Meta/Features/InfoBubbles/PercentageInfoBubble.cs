using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.InfoBubbles;

/// <summary>
/// Shows a chest's money, and its cards with their chances. Other rewards that it may contain aren't listed.
/// </summary>
[UiScreen(ScreenType.PercentageInfoBubble)]
public sealed class PercentageInfoBubble(UserInfo userInfo) : BubbleWindow
{
    protected override void ShowContent(AbstractInfoBubbleContext context)
    {
        if (context is not SimpleInfoBubbleContext { Rewards: { } drop })
        {
            throw new ArgumentException("The bubble needs the contents of a chest.", nameof(context));
        }

        var (guaranteed, possible) = (new List<RewardItem>(), new List<RewardItem>());
        foreach (var money in drop.Money)
        {
            guaranteed.Add(new RewardItem(money.Data.MoneyType?.Code == (int)MoneyId.Gold ? StateRole.Gold : StateRole.Gems, 100));
        }

        foreach (var cards in drop.Cards)
        {
            if (Storage.FindRandomRarity(cards.Rarity, userInfo) is { } rarity)
            {
                (cards.Chance >= 1f ? guaranteed : possible)
                    .Add(new RewardItem(rarity.GetStateRole(), (int)MathF.Round(cards.Chance * 100f)));
            }
        }

        // Show each guaranteed rarity only once, even if several entries of the chest give cards of this rarity.
        guaranteed = [.. guaranteed.Distinct()];
        SetState(possible.Count == 0 ? StateRole.GuaranteedOnly
            : guaranteed.Count > 0 ? StateRole.GuaranteedAndPossible : StateRole.PossibleOnly);
        FillRow(guaranteed, ContainerRole.Guaranteed);
        FillRow(possible, ContainerRole.Possible);
    }

    private void FillRow(List<RewardItem> rewards, ContainerRole role) => GetContainer(role)!.FillWithItems(rewards, static (view, reward) =>
    {
        view.SetState(reward.State);
        view.SetText(TextRole.Percentage, $"{reward.Percentage}%");
    });

    /// <param name="State">The state that shows the kind of the reward.</param>
    /// <param name="Percentage">Chance that a chest contains the reward, in percent.</param>
    private readonly record struct RewardItem(StateRole State, int Percentage);
}
