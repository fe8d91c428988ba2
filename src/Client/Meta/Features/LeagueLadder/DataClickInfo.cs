using Kesh.Client.Ui.Views;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>A row of the ladder that the player clicked, and its view.</summary>
public sealed record DataClickInfo(Data Data, ReferenceView View);
