using Kesh.Client.Ui.Views;
using Kesh.Client.User.BattlePass;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>A reward that the player clicked, and its view.</summary>
public sealed record DataClickInfo(BpRewardData Data, ReferenceView Refs, BpRewardView View);
