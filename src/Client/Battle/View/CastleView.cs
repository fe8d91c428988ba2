using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The view of a castle. Its animations for appearing and falling play one after the other, even if they are requested
/// at the same time.
/// </summary>
public sealed class CastleView : Component, IUpdated
{
    /// <summary>Below this share of its hit points, the castle looks damaged.</summary>
    private const float DamagedShare = 0.4f;

    private readonly CancellationTokenSource _gone = new();
    private Task _chain = Task.CompletedTask;
    private bool _needsReset;
    private bool _isDamaged;
    private bool _isShuddering;
    private bool _isFalling;
    private int _fallen;

    /// <summary>
    /// Raised when a piece of the falling castle hits the ground, with the number of the piece: 0, 1 or 2.
    /// </summary>
    public event Action<CastleView, int>? Crashed;

    /// <summary>Raised when the castle starts to fall.</summary>
    public event Action<CastleView>? Fell;

    public required WorldSkeleton Skeleton { get; init; }

    public required CastleWall Wall { get; init; }

    /// <summary>Shows the castle of another skin.</summary>
    public void SetLook(SkeletonData data)
    {
        Skeleton.Data = data;
        if (Node.ActiveSelf && !_needsReset)
        {
            Idle();
        }
    }

    /// <summary>Places the castle and its wall, which is further towards the field.</summary>
    /// <param name="foot">Position of the castle's foot.</param>
    /// <param name="size">Size of the castle, relative to its drawing.</param>
    /// <param name="wallHeight">Vertical position of the wall's foot, in world units.</param>
    public void Place(Vector2 foot, float size, float wallHeight)
    {
        (Node.LocalPosition, Node.LocalScale) = (foot, new Vector2(size));

        // The wall has a size of its own.
        Wall.Node.LocalPosition = new Vector2(0f, (wallHeight - foot.Y) / size);
        Wall.Node.LocalScale = new Vector2(1f / size);
    }

    public void Show()
    {
        Node.ActiveSelf = true;
        _needsReset = false;
        Append(Appear);
    }

    public void Die()
    {
        _needsReset = true;
        Append(async () =>
        {
            (_isFalling, _fallen) = (true, 0);
            Fell?.Invoke(this);
            await Skeleton.PlayOnce("die", _gone.Token);
            _isFalling = false;
        });
    }

    /// <summary>Restores the castle if it has fallen or is damaged.</summary>
    public void Reset()
    {
        var wasDamaged = _isDamaged;
        _isDamaged = false;
        if (_needsReset)
        {
            _needsReset = false;
            Append(Appear);
        }
        else if (wasDamaged && _chain.IsCompleted)
        {
            Idle();
        }
    }

    /// <param name="share">Remaining hit points, from 0 to 1.</param>
    public void Hit(float share)
    {
        _isDamaged = share < DamagedShare;
        if (_chain.IsCompleted && !_needsReset)
        {
            _isShuddering = Skeleton.Play(_isDamaged ? "hurt-damaged" : "hurt", loop: false);
        }
    }

    public void Update()
    {
        if (_isShuddering && Skeleton.IsComplete)
        {
            Idle();
        }
    }

    protected override void Awake() => Skeleton.Event += name =>
    {
        if (_isFalling && name == "land")
        {
            Crashed?.Invoke(this, _fallen++);
        }
    };

    protected override void OnDestroy() => _gone.Cancel();

    private void Append(Func<Task> play)
    {
        _isShuddering = false;
        _chain = After(_chain, play);
        _chain.Forget("#app# A castle's animation");

        static async Task After(Task before, Func<Task> play)
        {
            await before;
            await play();
        }
    }

    private async Task Appear()
    {
        _isDamaged = false;
        await Skeleton.PlayOnce("appear", _gone.Token);
        Idle();
    }

    private void Idle()
    {
        _isShuddering = false;
        Skeleton.PlayLoop(_isDamaged ? "damaged" : "idle");
    }
}
