using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Battle;

namespace Kesh.Client.Records;

/// <summary>Shows cards and their rarities in views.</summary>
public static class CardRecords
{
    /// <summary>
    /// Tag for tiles whose card the player can upgrade. Code that reuses a tile must clear its tags first.
    /// </summary>
    public const string Upgradable = "upgradable";

    /// <summary>The state that shows a card's rarity.</summary>
    public static StateRole GetStateRole(this CardRarity rarity) => rarity.RarityValue switch
    {
        CardRarity.RarityId.Rare => StateRole.Rare,
        CardRarity.RarityId.Legend => StateRole.Legend,
        CardRarity.RarityId.Epic => StateRole.Epic,
        _ => StateRole.Common,
    };

    /// <summary>The state that colours a text, a ribbon or a random card by rarity.</summary>
    public static StateRole GetTextStateRole(this CardRarity rarity) => rarity.RarityValue switch
    {
        CardRarity.RarityId.Rare => StateRole.RarityRare,
        CardRarity.RarityId.Legend => StateRole.RarityLegendary,
        CardRarity.RarityId.Epic => StateRole.RarityEpic,
        _ => StateRole.RarityCommon,
    };

    /// <summary>Shows the card's picture, square or tall, and its rarity.</summary>
    public static void FillView(this Cards card, ReferenceView view, bool avatarSq)
    {
        view.SetImage(ImageRole.Avatar, avatarSq ? card.AvatarSq : card.Avatar);
        if (card.Rarity is { } rarity)
        {
            view.SetState(rarity.GetStateRole());
        }
    }

    /// <summary>
    /// Shows the card's level and the number of copies that the next level needs. If the player has enough copies and
    /// gold for it, <see cref="Upgradable"/> becomes the view's only tag.
    /// </summary>
    public static void AddLevelInfo(this Cards card, ReferenceView view, CardInfo data, int goldValue)
    {
        view.SetText(TextRole.Level, data.LevelIndex + 1);
        if (card.Rarity is not { } rarity || data.LevelIndex < 0 || data.LevelIndex >= rarity.Upgrades.Count)
        {
            view.SetState(StateRole.ProgressMax);
            return;
        }

        var upgrade = rarity.Upgrades[data.LevelIndex];
        var needed = Math.Max(1, upgrade.CardCost);
        var isEnough = data.Count >= upgrade.CardCost;
        view.SetText(TextRole.Counter, Amount.OfGoal(data.Count, upgrade.CardCost));
        view.SetProgress(SliderRole.Progress, data.Count, needed);
        view.SetState(isEnough ? StateRole.ProgressGreen : StateRole.ProgressBlue);
        view.SetText(TextRole.Progress, Amount.OfGoal(data.Count, needed));
        if (isEnough && goldValue >= upgrade.Money)
        {
            view.Tags.Clear();
            view.Tags.Add(Upgradable);
        }
    }
}
