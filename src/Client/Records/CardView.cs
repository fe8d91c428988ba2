using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Engine.Tree;
using R3;

namespace Kesh.Client.Records;

/// <summary>A tile with a card. An icon shows whether the player can pay for the card's next upgrade.</summary>
public sealed class CardView(UserInfo user) : Component
{
    private IDisposable? _gold;

    public CardInfo? Data { get; set; }

    public ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    /// <summary>
    /// Shows the card and updates the tile whenever the player's gold changes. Null leaves the tile as it is.
    /// </summary>
    public void SetData(CardInfo? card)
    {
        Data = card;
        _gold?.Dispose();
        _gold = card == null ? null : user.Gold.Subscribe(_ => UpdateView());
    }

    public void UpdateView()
    {
        if (Data?.Card is { } card)
        {
            Refs.SetState(StateRole.Active);
            Refs.SetState(StateRole.ShowLevel);
            card.FillView(Refs, avatarSq: false);
            CardTile.ShowLevel(Refs, Data, user.Gold.Value, StateRole.ProgressMax);
        }
    }

    protected override void OnDestroy() => _gold?.Dispose();
}
