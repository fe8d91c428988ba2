/*
 * Fills a square tile from a CardInfo: SetData stores it and calls UpdateView, which draws it with
 * the gold the player has at that moment.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Engine.Tree;

namespace Kesh.Client.Records;

/// <summary>Shows a card on a square tile. It isn't updated when the player's gold changes.</summary>
[Obsolete("Use Cards.FillView")]
public sealed class CardSqView(UserInfo user) : Component
{
    public CardInfo? Data { get; private set; }

    public bool Interactive { get; set; } = true;

    public ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    public void SetData(CardInfo? card)
    {
        Data = card;
        UpdateView();
    }

    /// <summary>
    /// Sets Interactive back to true even without a card, so a caller that wants it false must set
    /// it afterwards.
    /// </summary>
    public void UpdateView()
    {
        Interactive = true;
        if (Data?.Card is not { } card)
        {
            return;
        }

        Refs.SetState(StateRole.Active);
        card.FillView(Refs, avatarSq: true);
        // True only if both copies and gold cover the next upgrade.
        if (CardTile.ShowLevel(Refs, Data, user.Gold.Value, StateRole.ProgressDisabled))
        {
            Refs.Tags.Clear();
            Refs.Tags.Add(CardRecords.Upgradable);
        }
    }
}
