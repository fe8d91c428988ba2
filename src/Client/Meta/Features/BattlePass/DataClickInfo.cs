using Kesh.Client.Ui.Views;
using Kesh.Client.User.BattlePass;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>A reward that was touched, and where it shows.</summary>
public sealed record DataClickInfo(BpRewardData Data, ReferenceView Refs, BpRewardView View);
