using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Video;

/// <summary>
/// Shows a film in its node's rectangle, as large as fits. If the film doesn't loop, its last picture stays.
/// </summary>
public sealed class VideoPlayer : Component, IUpdated, IDrawn
{
    private VideoClip? _clip;
    private Node? _scene;

    /// <summary>The scene of the previous play, which stays visible until the new one has something to show.</summary>
    private Node? _previous;
    private BoundClip? _movement;
    private Sprite? _picture;
    private float _time;
    private bool _resumes;

    /// <summary>Whether the current scene has something to show.</summary>
    private bool _hasBegun;

    /// <summary>Raised when the film has something to show, which can be while <see cref="Play"/> still runs.</summary>
    public event Action? Began;

    /// <summary>The film to play. Setting another one removes the previous one from view.</summary>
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

    /// <summary>Current position in the film, in seconds. In a loop, it starts again from 0.</summary>
    public float Time => _time;

    /// <summary>
    /// Plays the film from its start. If it was already visible, it stays so until its new scene has something to show,
    /// and then dissolves.
    /// </summary>
    public void Play()
    {
        if (_clip == null)
        {
            return;
        }

        var shown = _hasBegun ? _scene : _previous;
        (_scene, _previous) = (_hasBegun ? null : _scene, null);
        Clear();
        _previous = shown;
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

    /// <summary>
    /// Reports that the film has something to show. If the film is a scene that no clip animates, the scene has to call
    /// this.
    /// </summary>
    public void Begin()
    {
        _hasBegun = true;
        if (_previous != null)
        {
            Stage.Dissolve.Begin();
            _previous.DestroyNow();
            _previous = null;
        }

        Began?.Invoke();
    }

    /// <summary>Stops the film. Its current picture stays.</summary>
    public void Stop()
    {
        if (IsPlaying)
        {
            HoldStill(_previous);
            HoldStill(_scene);
        }

        IsPlaying = _resumes = false;
    }

    /// <summary>Stops the film and shows nothing.</summary>
    public void Clear()
    {
        IsPlaying = _resumes = false;
        _time = 0f;
        _picture = null;
        _movement = null;
        _hasBegun = false;
        _previous?.DestroyNow();
        _scene?.DestroyNow();
        _previous = _scene = null;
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

        // Pictures and clips use real time, like the windows, so they continue while the game's time is stopped.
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

    /// <summary>
    /// Frees the scene while the film can't be seen. If the film was playing, it starts again when this component is
    /// enabled.
    /// </summary>
    protected override void OnDisable()
    {
        var hasPlayed = IsPlaying;
        Clear();
        _resumes = hasPlayed;
    }

    protected override void OnDestroy() => Clear();

    /// <summary>Stops the updates of the scene's components. The next <see cref="Play"/> creates a new scene.</summary>
    private static void HoldStill(Node? node)
    {
        if (node == null)
        {
            return;
        }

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
