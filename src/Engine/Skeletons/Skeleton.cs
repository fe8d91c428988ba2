using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Skeletons;

/// <summary>
/// Shows an animated figure or a group of them. Use <see cref="WorldSkeleton"/> in the world and
/// <see cref="UiSkeleton"/> on canvases.
/// </summary>
public abstract class Skeleton : Renderer, IUpdated
{
    /// <summary>Size of the square that replaces a missing picture, in drawing units.</summary>
    private const float StandInSize = 40f;

    private static readonly Rgba StandInColor = new(255, 0, 255);

    private SkeletonData? _data;
    private Rgba _rimColor;
    private SkeletonPlayer? _player;

    /// <summary>Raised when the first figure's current animation passes one of its events.</summary>
    public event Action<string>? Event;

    /// <summary>The figures to show, or null. New data begins with <see cref="StartingAnimation"/>.</summary>
    public SkeletonData? Data
    {
        get => _data;
        set
        {
            if (_data != value)
            {
                _data = value;
                SetPlayer(null);
                if (IsRunning)
                {
                    EnsurePlayer();
                }
            }
        }
    }

    /// <summary>Animation that the skeleton begins with. <see cref="Play"/> also sets this property.</summary>
    public string StartingAnimation { get; set; } = "";

    public bool IsStartingLooped { get; set; } = true;

    /// <summary>
    /// Whether the skeleton has a pose to show. With new data, an inactive skeleton has none until it is activated or
    /// starts an animation.
    /// </summary>
    public bool IsReady => _player != null;

    /// <summary>
    /// Colour of the rim around the whole figure, if its drawing has one. An alpha of 0 hides the rim.
    /// </summary>
    public Rgba RimColor
    {
        get => _rimColor;
        set => SetShown(ref _rimColor, value);
    }

    /// <summary>Name of the current animation, even after its end; null in the rest pose.</summary>
    public string? Animation => _player?.Animation;

    public bool IsLooping => _player is { Animation: not null, IsLooping: true };

    public bool IsComplete => _player is { IsComplete: true };

    /// <summary>Whether an animation is running: a loop, or one that hasn't reached its end.</summary>
    public bool IsPlaying => _player is { Animation: not null, IsComplete: false };

    /// <summary>
    /// Number of animations that <see cref="Play"/> has started. Code that waits for an animation's end can use it to
    /// find out whether other code has started one in the meantime.
    /// </summary>
    public int PlayCount { get; private set; }

    public float TimeScale { get; set; } = 1f;

    /// <summary>Number of the node's units per world unit: 1 in the world and 100 on a canvas.</summary>
    protected abstract float UnitSize { get; }

    /// <summary>Time over which one animation blends into the next, in seconds.</summary>
    protected abstract float MixSeconds { get; }

    /// <summary>Transforms the skeleton's coordinates, which are world units, to those of the stage.</summary>
    private Matrix3x2 Place => UnitSize == 1f ? Node.WorldMatrix : Matrix3x2.CreateScale(UnitSize) * Node.WorldMatrix;

    public bool HasAnimation(string? name) => _data?.HasAnimation(name) ?? false;

    /// <summary>Returns the length of an animation in seconds, or 0 if there is no such animation.</summary>
    public float GetDuration(string? name) => _data?.GetDuration(name) ?? 0f;

    /// <summary>Starts an animation. If the skeleton doesn't have it, returns false and changes nothing.</summary>
    public bool Play(string name, bool loop)
    {
        if (!HasAnimation(name))
        {
            return false;
        }

        PlayCount++;
        StartingAnimation = name;
        IsStartingLooped = loop;
        if (_player == null)
        {
            EnsurePlayer();
        }
        else
        {
            _player.Play(name, loop);
        }

        MarkChanged();
        return true;
    }

    /// <summary>
    /// Plays an animation once on top of the current one, unless another is still on top. Returns false if the skeleton
    /// doesn't have the animation or isn't ready.
    /// </summary>
    public bool PlayOver(string name)
    {
        MarkChanged();
        return _player?.PlayOver(name) ?? false;
    }

    /// <summary>Stops all animations and returns to the rest pose.</summary>
    public void Clear()
    {
        _player?.Clear();
        MarkChanged();
    }

    /// <summary>
    /// Plays <see cref="StartingAnimation"/> from its beginning, without blending from the current pose.
    /// </summary>
    public void Restart()
    {
        SetPlayer(null);
        EnsurePlayer();
    }

    /// <summary>Advances the animations by the given number of seconds.</summary>
    public void Advance(float seconds)
    {
        if (_player?.Advance(seconds) == true)
        {
            MarkChanged();
        }
    }

    /// <summary>
    /// Whether a point in the world is on the figures. Each of their parts counts as a rectangle with very round
    /// corners, which is close to its outline.
    /// </summary>
    public bool Covers(Vector2 point)
    {
        if (_player == null)
        {
            return false;
        }

        _player.Show();
        foreach (ref readonly var part in _player.Pose.Parts)
        {
            if (_player.Data.Figures[part.Figure].Sprites[part.Part] is { } sprite && sprite.Page != TexturePage.Empty
                && Matrix3x2.Invert(FromSprite(sprite) * part.Transform * Place, out var toSprite))
            {
                var middle = ((sprite.PieceMin + sprite.PieceMax) / 2f) - (sprite.Pivot * sprite.Size);
                var at = (Vector2.Transform(point, toSprite) - middle) * 2f / (sprite.PieceMax - sprite.PieceMin);
                at *= at;
                if (at.LengthSquared() <= 1f)
                {
                    return true;
                }
            }
        }

        return false;
    }

    public virtual void Update() => Advance(Stage.Loop.Clock.Delta * TimeScale);

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (_player == null)
        {
            return;
        }

        var own = scope;
        _player.Show();
        var place = Place;
        var color = ShownColor;
        if (_rimColor.A > 0)
        {
            DrawRim(list, place, own, _rimColor with { A = (byte)(_rimColor.A * color.A / 255) });
        }

        foreach (ref readonly var part in _player.Pose.Parts)
        {
            own.Alpha = scope.Alpha * part.Alpha;
            var figure = _player.Data.Figures[part.Figure];
            var toNode = part.Transform * place;
            if (figure.Sprites[part.Part] is { } sprite)
            {
                list.Add(sprite, FromSprite(sprite) * toNode, own, color, FillPhase, ShownFillColor);
            }
            else
            {
                var center = figure.Rig.Bones[figure.Rig.Parts[part.Part].Bone].At;
                var half = new Vector2(StandInSize / 2f);
                list.Add(null, center - half, center + half, default, default, toNode, own, StandInColor);
            }
        }
    }

    protected override void OnEnable() => EnsurePlayer();

    /// <summary>
    /// Transforms the coordinates of a sprite, which have y up and start at its pivot, to those of the drawing.
    /// </summary>
    private static Matrix3x2 FromSprite(Sprite sprite)
    {
        var corner = sprite.Pivot * sprite.Size;
        return new Matrix3x2(1f, 0f, 0f, -1f, corner.X, sprite.Size.Y - corner.Y);
    }

    /// <summary>Draws the rims behind all parts, so that only the outline of the whole figure is visible.</summary>
    private void DrawRim(DrawList list, in Matrix3x2 place, DrawScope scope, Rgba color)
    {
        var alpha = scope.Alpha;
        foreach (ref readonly var part in _player!.Pose.Parts)
        {
            if (_player.Data.Figures[part.Figure].Rims[part.Part] is { } rim)
            {
                scope.Alpha = alpha * part.Alpha;
                list.Add(rim, FromSprite(rim) * part.Transform * place, scope, color);
            }
        }
    }

    private void EnsurePlayer()
    {
        if (_player == null && _data != null)
        {
            SetPlayer(new SkeletonPlayer(_data) { MixSeconds = MixSeconds });
            _player!.Play(StartingAnimation, IsStartingLooped);
        }
    }

    private void SetPlayer(SkeletonPlayer? player)
    {
        _player = player;
        if (player != null)
        {
            player.Event += name => Event?.Invoke(name);
        }

        MarkChanged();
    }
}
