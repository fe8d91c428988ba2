using Kesh.Client.User.Adventure;
using Kesh.Core.Events;
using Kesh.Engine.Ui;

namespace Kesh.Client.Records;

/// <param name="Anchor">The modifier's icon. Clicking it again closes the explanation.</param>
public sealed record BattleBonusInfoContext(ModifierData Data, UiRect Anchor)
{
    public void Open() => Streams.Raise(UiEvent.OpenBattleBonusInfo, this);
}
