using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Video;

/// <summary>Shows a clip in its node's rectangle, as large as fits. After its end the last picture stays.</summary>
public sealed class VideoPlayer : Component, IUpdated, IDrawn
{
    private VideoClip? _clip;
    private Node? _scene;
    private BoundClip? _movement;
    private Sprite? _picture;
    private float _time;
    private bool _resumes;

    /// <summary>There is something to see, for the first time since <see cref="Play"/>.</summary>
    public event Action? Began;

    /// <summary>A new one takes away what is on show.</summary>
    public VideoClip? Clip
    {
        get => _clip;
        set
        {
            if (_clip != value)
            {
                Clear();
                _clip = value;
            }
        }
    }

    public bool IsLooping { get; set; } = true;

    public bool IsPlaying { get; private set; }

    /// <summary>Seconds since the start of the clip.</summary>
    public float Time => _time;

    /// <summary>From the start.</summary>
    public void Play()
    {
        if (_clip == null)
        {
            return;
        }

        Clear();
        IsPlaying = true;
        if (_clip.Scene != null)
        {
            _scene = _clip.Scene.Create(Node);
            _scene.Add(new SortingGroup());
            _movement = _clip.Movement is { } movement ? new BoundClip(movement, _scene) : null;
        }

        Show();
        if (_scene == null || _movement != null)
        {
            Begin();
        }
    }

    /// <summary>For a scene that moves by itself: from now on it shows something.</summary>
    public void Begin() => Began?.Invoke();

    /// <summary>What is on show stays, and stands still.</summary>
    public void Stop()
    {
        if (IsPlaying && _scene is { } scene)
        {
            HoldStill(scene);
        }

        IsPlaying = _resumes = false;
    }

    /// <summary>Shows nothing any more.</summary>
    public void Clear()
    {
        IsPlaying = _resumes = false;
        _time = 0f;
        _picture = null;
        _movement = null;
        _scene?.DestroyNow();
        _scene = null;
        if (_clip != null)
        {
            MarkChanged();
        }
    }

    public void Update()
    {
        if (!IsPlaying)
        {
            return;
        }

        // Films go on while game time stands still, like the screens that show them.
        _time += Stage.Loop.Clock.RealDelta;
        if (_time >= _clip!.Length)
        {
            IsPlaying = IsLooping && _clip.Length > 0f;
            _time = IsPlaying ? _time % _clip.Length : _clip.Length;
        }

        Show();
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        if (_picture != null)
        {
            var (scale, center) = Fit();
            var middle = (_picture.Pivot - new Vector2(0.5f)) * _picture.Size * scale;
            list.Add(
                _picture,
                Matrix3x2.CreateScale(scale) * Matrix3x2.CreateTranslation(center + middle) * Node.WorldMatrix,
                scope,
                Rgba.White);
        }
    }

    protected override void OnEnable()
    {
        if (_resumes)
        {
            Play();
        }
    }

    /// <summary>What nobody sees takes neither time nor room; what has played begins anew when it can be seen again.</summary>
    protected override void OnDisable()
    {
        var hasPlayed = IsPlaying;
        Clear();
        _resumes = hasPlayed;
    }

    protected override void OnDestroy() => Clear();

    /// <summary>Nothing in a scene is called any more; the next <see cref="Play"/> makes a new one.</summary>
    private static void HoldStill(Node node)
    {
        foreach (var component in node.ComponentList)
        {
            if (component.IsRunning)
            {
                node.Stage!.Unregister(component);
            }
        }

        node.ChildList.ForEach(HoldStill);
    }

    private void Show()
    {
        if (_scene != null)
        {
            var (scale, center) = Fit();
            _scene.LocalScale = new Vector2(scale);
            _scene.LocalPosition = center;
            _movement?.Sample(_time);
            return;
        }

        var pictures = _clip!.Pictures;
        if (pictures.Count == 0)
        {
            return;
        }

        var at = Math.Min((int)(_time / _clip.Length * pictures.Count), pictures.Count - 1);
        if (_picture != pictures[at])
        {
            _picture = pictures[at];
            MarkChanged();
        }
    }

    private (float Scale, Vector2 Center) Fit()
    {
        if (Node.Rect is not { } rect)
        {
            return (1f, Vector2.Zero);
        }

        var box = rect.LocalBox;
        var share = rect.Size / _clip!.Size;
        return (Math.Min(share.X, share.Y), (box.Min + box.Max) / 2f);
    }
}
