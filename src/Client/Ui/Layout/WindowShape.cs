using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>Arranges a screen anew when the window becomes wide, and when it is high again.</summary>
public sealed class WindowShape : Component
{
    /// <summary>Width by height. What stands side by side in wide windows is cut off in those that are nearly square.</summary>
    private const float LeastAspect = 1.25f;

    private readonly List<Action<bool>> _changes = [];
    private Stage? _stage;
    private bool _isWide;

    public static bool IsWide(Vector2 window) => window.X >= window.Y * LeastAspect;

    /// <param name="arrange">Is called at once, too; true for a wide window.</param>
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
