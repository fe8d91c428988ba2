using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;
using R3;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>
/// A card's picture with its level. When the card is upgraded, the shown level changes during the animation.
/// </summary>
[NeedsEvents("changeLevel")]
public sealed class AvatarView : Component
{
    private IDisposable? _subscription;
    private int _level;

    public int Level
    {
        get => _level;
        set
        {
            _level = value;
            Refs.SetText(TextRole.Level, value);
        }
    }

    private ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    public void Reset() => Refs.SetState(StateRole.Reset);

    public void StartUpgrade() => Refs.SetState(StateRole.Upgrade);

    protected override void Awake() => _subscription = Refs.AnimationEvent.Subscribe(name =>
    {
        if (name == "changeLevel")
        {
            Level++;
        }
    });

    protected override void OnDestroy() => _subscription?.Dispose();
}
