using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.Adventure;

/// <content>The context with which the window is opened.</content>
public sealed partial class PveStartWindow
{
    /// <param name="Items">The player's treasure maps.</param>
    /// <param name="OnStart">Called with the chosen map, or null to start the run without one.</param>
    /// <param name="OnAfterClose">Called when the window has closed.</param>
    public sealed record Context(IReadOnlyList<ItemInfo> Items, Action<ItemInfo?> OnStart, Action OnAfterClose) : IQuestionContext
    {
        public void Decide() => OnStart(Items.FirstOrDefault(static item => item.Count > 0));
    }
}
