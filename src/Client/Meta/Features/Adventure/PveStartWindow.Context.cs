using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.Adventure;

/// <content>What it is opened with.</content>
public sealed partial class PveStartWindow
{
    /// <param name="Items">The player's treasure maps.</param>
    /// <param name="OnStart">Told which map opens the run; none: a run without one.</param>
    /// <param name="OnAfterClose">The opener's next step.</param>
    public sealed record Context(IReadOnlyList<ItemInfo> Items, Action<ItemInfo?> OnStart, Action OnAfterClose) : IQuestionContext
    {
        public void Decide() => OnStart(Items.FirstOrDefault(static item => item.Count > 0));
    }
}
