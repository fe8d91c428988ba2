using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Video;

/// <summary>Shows a film in its node's rectangle, as large as fits.</summary>
public sealed class VideoPlayer : Component, IUpdated
{
    private VideoClip? _clip;
    private Node? _scene;

    /// <summary>The scene of the previous play, which stays visible until the new one has something to show.</summary>
    private Node? _previous;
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

    public bool IsPlaying { get; private set; }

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
        _scene = _clip.Scene.Create(Node);
        _scene.Add(new SortingGroup());
        Fit();
    }

    /// <summary>Reports that the film has something to show. Called by the film's scene.</summary>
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

    public void Update()
    {
        if (IsPlaying)
        {
            Fit();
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

    /// <summary>Stops the film and shows nothing.</summary>
    private void Clear()
    {
        IsPlaying = _resumes = false;
        _hasBegun = false;
        _previous?.DestroyNow();
        _scene?.DestroyNow();
        _previous = _scene = null;
    }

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

    private void Fit()
    {
        if (Node.Rect is { } rect)
        {
            var share = rect.Size / _clip!.Size;
            _scene!.LocalScale = new Vector2(Math.Min(share.X, share.Y));
            _scene.LocalPosition = (rect.LocalBox.Min + rect.LocalBox.Max) / 2f;
        }
    }
}
