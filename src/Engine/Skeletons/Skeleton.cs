using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Skeletons;

/// <summary>Shows a skeleton on its node. In the world use <see cref="WorldSkeleton"/>, on canvases <see cref="UiSkeleton"/>.</summary>
public abstract class Skeleton : Renderer, IUpdated
{
    /// <summary>A part without a picture shows as a square of this size, in drawing units.</summary>
    private const float StandInSize = 40f;

    private static readonly Rgba StandInColor = new(255, 0, 255);

    private SkeletonData? _data;
    private Rgba _rimColor;
    private SkeletonPlayer? _player;

    /// <summary>Raised when an animation passes one of its events.</summary>
    public event Action<string>? Event;

    /// <summary>None shows nothing. New data goes on with the animation that the old one played.</summary>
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

    /// <summary>Plays as soon as there is something to play it on; follows what is played later.</summary>
    public string StartingAnimation { get; set; } = "";

    public bool IsStartingLooped { get; set; } = true;

    /// <summary>It has appeared at least once since it got its data, so that animations can play.</summary>
    public bool IsReady => _player != null;

    /// <summary>Of the rim around the whole figure, if its drawings have one. None without colour.</summary>
    public Rgba RimColor
    {
        get => _rimColor;
        set => SetShown(ref _rimColor, value);
    }

    /// <summary>Name of the animation on show, also after its end; none while at rest.</summary>
    public string? Animation => _player?.Animation;

    public bool IsLooping => _player is { Animation: not null, IsLooping: true };

    public bool IsComplete => _player is { IsComplete: true };

    /// <summary>Something plays: a loop, or an animation that hasn't reached its end.</summary>
    public bool IsPlaying => _player is { Animation: not null, IsComplete: false };

    /// <summary>Rises with every animation that is started: whoever waits for an end sees whether it is still theirs.</summary>
    public int PlayCount { get; private set; }

    public float TimeScale { get; set; } = 1f;

    /// <summary>Goes on while game time stands still.</summary>
    public bool UsesRealTime { get; set; }

    /// <summary>Node units in one world unit of the skeleton.</summary>
    protected abstract float UnitSize { get; }

    /// <summary>Seconds in which one animation passes into the next.</summary>
    protected abstract float MixSeconds { get; }

    public bool HasAnimation(string? name) => _data?.HasAnimation(name) ?? false;

    /// <summary>In seconds; 0 when there is no such animation.</summary>
    public float GetDuration(string? name) => _data?.GetDuration(name) ?? 0f;

    /// <summary>Starts an animation; false, and nothing changes, when the skeleton lacks it.</summary>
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

    /// <summary>Adds an animation once to what plays, without stopping it. False when the skeleton lacks it.</summary>
    public bool PlayOver(string name)
    {
        MarkChanged();
        return _player?.PlayOver(name) ?? false;
    }

    /// <summary>Back to rest, with nothing playing.</summary>
    public void Clear()
    {
        _player?.Clear();
        MarkChanged();
    }

    /// <summary>Begins again as if newly made.</summary>
    public void Restart()
    {
        SetPlayer(null);
        EnsurePlayer();
    }

    /// <summary>Lets time pass; 0 seconds show a new pose at once.</summary>
    public void Advance(float seconds)
    {
        if (_player?.Advance(seconds) == true)
        {
            MarkChanged();
        }
    }

    public virtual void Update()
    {
        var clock = Stage.Loop.Clock;
        Advance((UsesRealTime ? clock.RealDelta : clock.Delta) * TimeScale);
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (_player == null)
        {
            return;
        }

        var own = scope;
        _player.Show();
        var place = Node.WorldMatrix;
        if (UnitSize != 1f)
        {
            place = Matrix3x2.CreateScale(UnitSize) * place;
        }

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

    /// <summary>Sprites lie with y up around their pivot; the pose speaks the drawing's language.</summary>
    private static Matrix3x2 FromSprite(Sprite sprite)
    {
        var corner = sprite.Pivot * sprite.Size;
        return new Matrix3x2(1f, 0f, 0f, -1f, corner.X, sprite.Size.Y - corner.Y);
    }

    /// <summary>Behind all parts, so that only what stands out of the whole figure is seen.</summary>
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
