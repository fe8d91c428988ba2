/*
 * Fills a shop entry in two layers: name, rarity and quantity go on the outer view, while the
 * image, ownership and upgrade progress go on its inner card view. Fill hands back that inner view
 * on every path, so a caller can pass it to OnClick. OnClick returns a subscription, which the
 * caller has to dispose of.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Battle;

namespace Kesh.Client.Meta.Bank;

/// <summary>Fills the view of a card for sale.</summary>
internal static class CardForSale
{
    /// <summary>Fills the view and returns the part with the card's picture, which can be clicked separately.</summary>
    public static ReferenceView Fill(ReferenceView view, Cards card, int number, UserInfo userInfo)
    {
        var picture = view.GetInnerRef(InnerRefRole.Card)!;
        if (card.Rarity is not { } rarity)
        {
            return picture;
        }

        view.SetText(TextRole.Name, card.Title);
        view.SetText(TextRole.CardRarity, rarity.Title);
        view.SetTextValues(TextRole.Count, number);
        view.SetState(rarity.GetStateRole());
        picture.SetState(StateRole.Reset);
        picture.SetState(StateRole.ProgressDisabled);
        picture.SetImage(ImageRole.Avatar, card.AvatarSq);
        picture.SetState(rarity.GetStateRole());
        var owned = userInfo.AvailCards.FirstOrDefault(info => info.CardId == card.Id);
        if (owned == null)
        {
            picture.SetState(StateRole.New);
        }

        // A card the player doesn't own counts as level index 0 with 0 copies, so its bar shows
        // progress towards the first upgrade.
        var (level, count) = (owned?.LevelIndex ?? 0, owned?.Count ?? 0);
        if (rarity.GetUpgrade(level) == null)
        {
            picture.SetProgress(SliderRole.Progress, 0f, 1f);
            picture.SetState(StateRole.ProgressMax);
            return picture;
        }

        // The floor of 1 keeps the goal above zero. With a cost of 10, 3 copies give a blue bar
        // and 10 give a green one.
        var cost = Math.Max(rarity.GetUpgradeCardCost(level), 1);
        picture.SetState(count < cost ? StateRole.ProgressBlue : StateRole.ProgressGreen);
        picture.SetText(TextRole.Progress, Amount.OfGoal(count, cost));
        picture.SetProgress(SliderRole.Progress, count, cost);
        return picture;
    }

    public static IDisposable OnClick(ReferenceView picture, Action action) => picture.GetButton(ButtonRole.Select)!.Subscribe(action);
}
