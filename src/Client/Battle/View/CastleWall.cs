using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// The low wall on both sides of a castle, up to the corners of the field. Units in the outer columns strike it when
/// they attack the castle, so it appears, shakes and falls together with the castle.
/// </summary>
public sealed class CastleWall : Renderer, IUpdated
{
    /// <summary>World units in one drawing unit of a stone.</summary>
    private const float Unit = 0.01f;

    /// <summary>Height of a fallen stone, relative to a standing one.</summary>
    private const float FallenHeight = 0.4f;

    /// <summary>Angle of a fallen stone, in degrees. Neighbours lean in opposite directions.</summary>
    private const float FallenLean = 11f;

    /// <summary>Time after which the outermost stone follows the one beside the castle, in seconds.</summary>
    private const float Spread = 0.3f;

    /// <summary>Time after which all stones rest, in seconds.</summary>
    private const float Longest = 1.2f;

    /// <summary>How upright a stone is while the castle appears or falls: 1 if it stands, 0 if it lies.</summary>
    private static readonly Curve Rise = Curve.Parse("0:0 0.25:0~out 0.47:1.18 0.57:0.95 0.67:1");
    private static readonly Curve Fall = Curve.Parse("0:1 0.3:1~in 0.55:-0.15~out 0.63:0.1 0.72:0");

    /// <summary>Offset of the whole wall after a hit, in world units.</summary>
    private static readonly Curve Shudder = Curve.Parse("0:0 0.05:-0.05 0.12:0.045 0.2:-0.03 0.28:0.02 0.4:0");

    private Sprite? _stone;
    private float _halfWidth;
    private float _size;

    /// <summary><see cref="Skeleton.PlayCount"/> of the castle when the wall's current movement began.</summary>
    private int _movement;

    /// <summary>Time since the current movement began, in seconds.</summary>
    private float _seconds;

    private bool _hasFallen;

    /// <summary>Height at which the current movement begins or ends, relative to a standing stone.</summary>
    private float _lowest;

    public required Skeleton Castle { get; init; }

    public Sprite? Stone
    {
        get => _stone;
        set => SetShown(ref _stone, value);
    }

    /// <summary>Distance between the wall's middle and its ends, in world units.</summary>
    public float HalfWidth
    {
        get => _halfWidth;
        set => SetShown(ref _halfWidth, value);
    }

    /// <summary>Size of the stones, relative to their drawing.</summary>
    public float Size
    {
        get => _size;
        set => SetShown(ref _size, value);
    }

    public void Update()
    {
        Follow();
        if (_seconds < Longest)
        {
            _seconds += Stage.Loop.Clock.Delta;
            MarkChanged();
        }
    }

    /// <summary>Called when the castle is shown again. It then rises from the ground, and not from its ruins.</summary>
    protected override void OnEnable() => _hasFallen = false;

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (_stone == null || _size <= 0f)
        {
            return;
        }

        // The castle may have started an animation after this component's update.
        Follow();
        var count = int.Max(1, (int)MathF.Round(2f * _halfWidth / (_stone.Size.X * Unit * _size)));
        var width = 2f * _halfWidth / count;
        var shift = Castle.Animation is "hurt" or "hurt-damaged" ? Shudder.At(_seconds) : 0f;
        for (var i = 0; i < count; i++)
        {
            var x = ((i + 0.5f) * width) - _halfWidth;
            var upright = GetUprightness(_seconds - (Spread * MathF.Abs(x) / _halfWidth));
            var lean = _hasFallen ? (1f - upright) * FallenLean * ((i % 2 * 2) - 1) : 0f;
            var place = Matrix3x2.CreateScale(width / _stone.Size.X, float.Lerp(_lowest, 1f, upright) * Unit * _size)
                * Matrix3x2.CreateRotation(float.DegreesToRadians(lean))
                * Matrix3x2.CreateTranslation(x + shift, 0f)
                * Node.WorldMatrix;
            list.Add(_stone, place, scope, ShownColor);
        }
    }

    private float GetUprightness(float seconds) => Castle.Animation switch
    {
        "appear" => Rise.At(seconds),
        "die" => Fall.At(seconds),
        _ => 1f,
    };

    /// <summary>Begins a new movement if the castle has started another animation.</summary>
    private void Follow()
    {
        if (_movement == Castle.PlayCount)
        {
            return;
        }

        (_movement, _seconds) = (Castle.PlayCount, 0f);
        var falls = Castle.Animation == "die";
        _lowest = falls || _hasFallen ? FallenHeight : 0f;
        _hasFallen = falls || (_hasFallen && Castle.Animation == "appear");
    }
}
