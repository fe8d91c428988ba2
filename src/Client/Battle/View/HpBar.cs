using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A health bar with lines at regular distances. Lost hit points stay visible in a light colour for a moment, so that
/// the player sees how strong a hit was.
/// </summary>
public sealed class HpBar : Renderer, IUpdated
{
    /// <summary>Smallest share that is shown while any hit points are left.</summary>
    private const float MinNoneZeroHealthValue = 0.05f;

    private const float TrailDelay = 0.22f;
    private const float TrailSpeed = 1.6f;

    /// <summary>Width of the frame around a bar with a heart, in drawing units.</summary>
    private const float FrameWidth = 12f;

    /// <summary>Width of the heart between two beats, in drawing units.</summary>
    private const float HeartWidth = 80f;

    /// <summary>Size of a heart that is hardly visible, relative to a fully visible one.</summary>
    private const float SmallestHeart = 0.6f;

    /// <summary>Distance from the bar's left end to the middle of the heart, so that the fill stays visible.</summary>
    private const float HeartDistance = 38f;

    /// <summary>
    /// Distance by which a bar with a heart is higher than usual, in drawing units. It covers the unit's own feet
    /// there, not the head of the nearer unit.
    /// </summary>
    private const float DangerLift = 42f;

    /// <summary>How much larger the heart is during a beat, as a share of its size.</summary>
    private const float HeartGrowth = 0.25f;

    private static readonly Rgba TrailColor = new(0xff, 0xf3, 0xdc);
    private static readonly Rgba DividerColor = new(0x2b, 0x1a, 0x30, 150);

    private Sprite? _fill;
    private float _danger;
    private float _heartbeat;
    private int _maxHp;
    private int _currentHp;
    private float _trail = 1f;
    private float _trailDelay;

    public required Sprite Back { get; init; }

    /// <summary>Frame around the bar of a unit in danger.</summary>
    public Sprite? DangerFrame { get; init; }

    /// <summary>Heart at the left end of the bar of a unit in danger.</summary>
    public Sprite? Heart { get; init; }

    /// <summary>How visible the heart and the frame are, from 0 to 1.</summary>
    public float Danger
    {
        get => _danger;
        set => SetShown(ref _danger, value);
    }

    /// <summary>Strength of the heartbeat, from 0 to 1.</summary>
    public float Heartbeat
    {
        get => _heartbeat;
        set => SetShown(ref _heartbeat, value);
    }

    public Sprite? Fill
    {
        get => _fill;
        set => SetShown(ref _fill, value);
    }

    /// <summary>Width of the fill, in drawing units.</summary>
    public float Width { get; set; } = 116f;

    public float Height { get; set; } = 16f;

    /// <summary>Number of hit points between two lines; 0 draws no lines.</summary>
    public int HpInCell { get; set; }

    /// <summary>Whether a full bar is hidden, so that a crowd shows only bars that matter.</summary>
    public bool IsHiddenWhenFull { get; init; }

    /// <summary>The share of hit points that is shown, from 0 to 1.</summary>
    public float Fraction { get; private set; } = 1f;

    /// <summary>Number of lines inside the bar. There is none at its right end.</summary>
    public int DividerCount =>
        HpInCell <= 0 || _maxHp <= 0 ? 0 : (_maxHp / HpInCell) - (_maxHp % HpInCell == 0 ? 1 : 0);

    public void SetMaxHp(int value)
    {
        if (value != _maxHp)
        {
            _maxHp = _currentHp = value;
            Redraw();
        }
    }

    public void SetHp(int value)
    {
        if (value != _currentHp)
        {
            _currentHp = value;
            Redraw();
        }
    }

    /// <summary>Fills the bar at once.</summary>
    public void Reset()
    {
        _currentHp = _maxHp;
        Fraction = _trail = 1f;
        MarkChanged();
    }

    /// <summary>Shrinks the light part until it reaches the current hit points.</summary>
    public void Update()
    {
        var seconds = Stage.Loop.Clock.Delta;
        if (_trail <= Fraction)
        {
            _trail = Fraction;
            _trailDelay = TrailDelay;
            return;
        }

        _trailDelay -= seconds;
        if (_trailDelay <= 0f)
        {
            _trail = MathF.Max(Fraction, _trail - (TrailSpeed * seconds));
            MarkChanged();
        }
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (IsHiddenWhenFull && Fraction >= 1f && _trail <= Fraction)
        {
            return;
        }

        var place = Matrix3x2.CreateTranslation(0f, DangerLift * _danger) * Matrix3x2.CreateScale(0.01f) * Node.WorldMatrix;
        var (left, bottom) = (-Width / 2f, -Height / 2f);
        var faint = scope;
        faint.Alpha *= _danger;
        if (_danger > 0f && DangerFrame != null)
        {
            var corner = new Vector2(left - FrameWidth, bottom - FrameWidth);
            DrawStretched(list, DangerFrame, corner, -corner, place, faint);
        }

        DrawStretched(list, Back, new(left - 4f, bottom - 4f), new(-left + 4f, -bottom + 4f), place, scope);
        if (_trail > Fraction)
        {
            list.Add(null, new(left, bottom), new(left + (Width * _trail), -bottom), default, default, place, scope, TrailColor);
        }

        if (_fill != null && Fraction > 0f)
        {
            DrawStretched(list, _fill, new(left, bottom), new(left + (Width * Fraction), -bottom), place, scope);
        }

        DrawDividers(list, left, bottom, place, scope);
        if (_danger > 0f && Heart != null)
        {
            var size = HeartWidth / Heart.Size.X * float.Lerp(SmallestHeart, 1f, _danger) * (1f + (HeartGrowth * _heartbeat));
            list.Add(Heart, Matrix3x2.CreateScale(size) * Matrix3x2.CreateTranslation(left - HeartDistance, 0f) * place, faint, Rgba.White);
        }
    }

    private void Redraw()
    {
        if (_maxHp < 1)
        {
            return;
        }

        var share = _currentHp == 0 ? 0f : (float)_currentHp / _maxHp;
        Fraction = share is > 0f and <= MinNoneZeroHealthValue ? MinNoneZeroHealthValue : MathF.Min(share, 1f);
        MarkChanged();
    }

    /// <summary>
    /// Draws the lines in the bar's lower half, because the many full lines of a strong unit would look like stripes.
    /// They are on whole pixels; otherwise some would look thicker than others.
    /// </summary>
    private void DrawDividers(DrawList list, float left, float bottom, in Matrix3x2 place, in DrawScope scope)
    {
        var count = DividerCount;
        if (count == 0)
        {
            return;
        }

        var step = Width / ((float)_maxHp / HpInCell);
        var toWindow = place * scope.View;
        var pixel = 1f / toWindow.M11;
        for (var i = 1; i <= count; i++)
        {
            var x = (MathF.Round(((left + (step * i)) * toWindow.M11) + toWindow.M31) - toWindow.M31) * pixel;
            list.Add(null, new(x, bottom), new(x + MathF.Max(pixel, 1.4f), 0f), default, default, place, scope, DividerColor);
        }
    }

    /// <summary>
    /// Draws a picture and stretches only its middle. If there isn't enough room for both ends, they are squeezed.
    /// </summary>
    private static void DrawStretched(
        DrawList list, Sprite sprite, Vector2 min, Vector2 max, in Matrix3x2 place, in DrawScope scope)
    {
        var end = MathF.Min((max.Y - min.Y) * sprite.Border.X / sprite.Size.Y, (max.X - min.X) / 2f);
        var share = sprite.Border.X / sprite.Size.X;
        var (uvMin, uvMax) = (sprite.UvMin, sprite.UvMax);
        var (a, b) = (uvMin.X + ((uvMax.X - uvMin.X) * share), uvMax.X - ((uvMax.X - uvMin.X) * share));
        list.Add(sprite.Page, min, new(min.X + end, max.Y), uvMin, new(a, uvMax.Y), place, scope, Rgba.White);
        list.Add(sprite.Page, new(min.X + end, min.Y), new(max.X - end, max.Y), new(a, uvMin.Y), new(b, uvMax.Y), place, scope, Rgba.White);
        list.Add(sprite.Page, new(max.X - end, min.Y), max, new(b, uvMin.Y), uvMax, place, scope, Rgba.White);
    }
}
