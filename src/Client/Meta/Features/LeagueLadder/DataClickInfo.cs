using Kesh.Client.Ui.Views;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>A touch on a row of the ladder.</summary>
public sealed record DataClickInfo(Data Data, ReferenceView View);
