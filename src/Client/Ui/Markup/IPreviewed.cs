namespace Kesh.Client.Ui.Markup;

/// <summary>
/// A component that also works in previews of windows, for example because it places elements. It must need no
/// services. In previews, all other components are replaced by a <see cref="StandIn"/>.
/// </summary>
public interface IPreviewed;
