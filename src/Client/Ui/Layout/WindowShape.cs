using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Rearranges the content of a window or item when the player makes the game's window wide or high.
/// </summary>
public sealed class WindowShape : Component
{
    /// <summary>
    /// Smallest width of a wide window, as a multiple of its height. In narrower windows, content that is side by side
    /// would be cut off.
    /// </summary>
    private const float LeastAspect = 1.17f;

    private readonly List<Action<bool>> _changes = [];
    private Stage? _stage;
    private bool _isWide;

    public static bool IsWide(Vector2 window) => window.X >= window.Y * LeastAspect;

    /// <param name="arrange">
    /// Called at once and whenever the arrangement changes. The argument is true for the arrangement of wide windows.
    /// </param>
    public void Add(Vector2 window, Action<bool> arrange)
    {
        _isWide = IsWide(window);
        _changes.Add(arrange);
        arrange(_isWide);
    }

    protected override void OnEnable()
    {
        _stage = Stage;
        _stage.Resized += Fit;
        Fit();
    }

    protected override void OnDisable() => _stage!.Resized -= Fit;

    private void Fit()
    {
        var isWide = IsWide(Stage.Size);
        if (_isWide != isWide)
        {
            _isWide = isWide;
            _changes.ForEach(arrange => arrange(isWide));
        }
    }
}
