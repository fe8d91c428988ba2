using R3;

namespace Kesh.Client.App.Player;

/// <summary>The player as the game knows him. A new observer of a value hears the present one at once.</summary>
public sealed class UserInfo
{
    public ReactiveProperty<int> Id { get; } = new(0);

    public ReactiveProperty<bool> IsMusicOn { get; } = new(true);

    public ReactiveProperty<int> Gold { get; } = new(0);
}
