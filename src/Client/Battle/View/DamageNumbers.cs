using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Numbers that appear on units and castles when they are hit or healed. Hits in quick succession are added up to one
/// number, so that crowds stay readable.
/// </summary>
public sealed class DamageNumbers : Renderer, IUpdated
{
    private const int Most = 64;
    private const float Unit = 0.01f;
    private const float Life = 0.8f;

    /// <summary>Maximum time between two hits that are added up, in seconds.</summary>
    private const float Together = 0.5f;

    /// <summary>Maximum time for which hits are added to the same number, in seconds.</summary>
    private const float LongestTogether = 1.5f;

    /// <summary>
    /// While at least this many numbers are visible, weak hits get no new number, because the health bars show enough.
    /// </summary>
    private const int Crowd = 8;

    /// <summary>Hits with a lower weight are weak.</summary>
    private const float SmallWeight = 1.15f;

    /// <summary>
    /// Share of its health that a unit in a large crowd must lose or get back in quick succession for a number to
    /// appear.
    /// </summary>
    private const float LeastShareInCrowd = 0.35f;

    /// <summary>Size of the numbers of units in a large crowd; 1 is normal.</summary>
    private const float SizeInCrowd = 0.8f;

    /// <summary>How far a number moves up when another one appears at its place, in world units.</summary>
    private const float MakeRoom = 0.2f;

    /// <summary>
    /// Maximum weight of a number, which determines its size. Larger numbers would cover their neighbours.
    /// </summary>
    private const float MaxWeight = 1.45f;

    /// <summary>
    /// Distance below which two numbers would cover each other, in world units. In crowds, they can belong to
    /// different units.
    /// </summary>
    private static readonly Vector2 Room = new(0.45f, 0.18f);

    private static readonly Vector2 Box = new(300f, 80f);
    private static readonly Curve Size = Curve.Parse("0:0.5~out 0.08:1.3~out 0.2:1 0.6:1 0.8:0.8");
    private static readonly Curve Rise = Curve.Parse("0:0~out 0.35:0.2~linear 0.8:0.28");
    private static readonly Curve Alpha = Curve.Parse("0:1 0.55:1 0.8:0");

    private readonly Number[] _numbers = new Number[Most];
    private int _next;

    /// <summary>
    /// How hard it is to follow single units, from 0 to 1. The higher it is, the fewer and smaller are the numbers of
    /// units.
    /// </summary>
    public float Confusion { get; set; }

    /// <summary>Factor by which the shown values differ from those of the fight.</summary>
    public float Factor { get; set; } = 1f;

    private float LeastShare => LeastShareInCrowd * Confusion;

    /// <summary>Creates all texts, and the digits for the window's current size, before the first hit.</summary>
    public void Prepare()
    {
        foreach (ref var number in _numbers.AsSpan())
        {
            number.Text ??= CreateText();
        }

        var view = Stage.Camera?.View ?? Matrix3x2.Identity;
        var text = _numbers[0].Text!;
        foreach (var look in (ReadOnlySpan<NumberLook>)[NumberLook.DamageToFoe, NumberLook.DamageToFriend])
        {
            text.Style = look.Style;
            var pixels = look.Style.Size * Unit * new Vector2(view.M21, view.M22).Length();
            text.PrepareGliding(pixels * 0.4f, pixels * MaxWeight * 1.3f);
        }
    }

    /// <param name="owner">
    /// The unit or castle to which the number belongs. Its values of the same look are added up if they follow each
    /// other quickly.
    /// </param>
    /// <param name="view">The view that the number follows; null if the owner doesn't move.</param>
    /// <param name="at">Position of the number if there is no view.</param>
    /// <param name="weight">Strength of the hit, which determines the size of the number; 1 is normal.</param>
    /// <param name="share">
    /// Share of its health that the unit has lost or got back. With 1, the number always appears.
    /// </param>
    public void Show(object owner, UnitView? view, Vector2 at, int value, NumberLook look, float weight, float share = 1f)
    {
        value = (int)MathF.Round(value * Factor);
        var shown = 0;
        for (var i = 0; i < Most; i++)
        {
            ref var known = ref _numbers[i];
            shown += known.Owner == null || known.IsHidden ? 0 : 1;
            if (known.Owner == owner && known.Look == look && known.Age < Together && known.SinceFirst < LongestTogether)
            {
                known.Value += value;
                known.Weight = MathF.Min(MaxWeight, MathF.Max(known.Weight, weight) + 0.04f);
                known.Age = MathF.Min(known.Age, 0.04f);
                known.Share += share;
                if (known.IsHidden && known.Share >= LeastShare)
                {
                    known.Age = 0f;
                    Reveal(ref known);
                }

                return;
            }
        }

        var isHidden = share < LeastShare;
        if (!isHidden && shown >= Crowd && weight < SmallWeight)
        {
            return;
        }

        ref var number = ref _numbers[_next];
        _next = (_next + 1) % Most;
        number.Owner = owner;
        number.Value = value;
        number.Look = look;
        number.Weight = MathF.Min(MaxWeight, weight);
        number.View = view;
        number.At = view == null ? at : PlaceOn(view);
        number.CrowdSize = view == null ? 1f : GetSize(view);
        number.Share = share;
        number.Age = number.SinceFirst = 0f;
        number.IsHidden = true;
        if (!isHidden)
        {
            Reveal(ref number);
        }
    }

    public void Clear()
    {
        foreach (ref var number in _numbers.AsSpan())
        {
            number.Owner = null;
        }
    }

    public void Update()
    {
        var seconds = Stage.Loop.Clock.Delta;
        for (var i = 0; i < Most; i++)
        {
            ref var number = ref _numbers[i];
            number.SinceFirst += seconds;
            number.Age += seconds;
            if (number.View is { } view && view.Unit == number.Owner)
            {
                number.At = PlaceOn(view);
                number.CrowdSize = GetSize(view);
            }
            else
            {
                // The view may show another unit by now, so the number stays where it is.
                number.View = null;
            }

            if (number.Age > Life)
            {
                number.Owner = null;
            }
        }

        MarkChanged();
    }

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        Span<char> digits = stackalloc char[12];
        for (var i = 0; i < Most; i++)
        {
            ref var number = ref _numbers[i];
            if (number.Owner == null || number.IsHidden)
            {
                continue;
            }

            var text = number.Text ??= CreateText();
            number.Value.TryFormat(digits, out var length);
            text.Style = number.Look.Style;
            text.SetText(digits[..length]);
            var own = scope;
            own.Alpha *= Alpha.At(number.Age);
            var at = number.At + new Vector2(0f, number.Lift + Rise.At(number.Age));
            var place = Matrix3x2.CreateTranslation(-Box / 2f)
                * Matrix3x2.CreateScale(Unit * number.Weight * number.CrowdSize * Size.At(number.Age))
                * Matrix3x2.CreateTranslation(at)
                * Node.WorldMatrix;
            text.Draw(list, place, own, number.Look.Color);
        }
    }

    /// <summary>
    /// Returns a point where the number hides no face: above an opponent's health bar, or on the back of a unit on the
    /// player's side. Above the head, the latter's number would be on the opponent in front of it.
    /// </summary>
    internal static Vector2 PlaceOn(UnitView view) =>
        view.Node.LocalPosition + new Vector2(0f, view.Node.LocalScale.Y * (view.IsOpponent ? view.Height + 0.36f : view.Height * 0.25f));

    private float GetSize(UnitView view) => view.CrowdSize * float.Lerp(1f, SizeInCrowd, Confusion);

    /// <summary>Shows a hidden number, and moves the numbers at its place up.</summary>
    private void Reveal(ref Number number)
    {
        foreach (ref var known in _numbers.AsSpan())
        {
            var away = Vector2.Abs(known.At + new Vector2(0f, known.Lift) - number.At);
            if (!known.IsHidden && (known.Owner == number.Owner || (known.Owner != null && away.X < Room.X && away.Y < Room.Y)))
            {
                known.Lift += MakeRoom;
            }
        }

        number.Lift = 0f;
        number.IsHidden = false;
    }

    private TextLayout CreateText()
    {
        var text = new TextLayout(Stage.Typesetter) { Box = Box, Style = NumberLook.DamageToFoe.Style };
        text.SetText("0123456789");
        text.Measure();
        return text;
    }

    private struct Number
    {
        public TextLayout? Text;
        public object? Owner;
        public UnitView? View;
        public Vector2 At;
        public NumberLook Look;
        public int Value;
        public float Age;
        public float SinceFirst;
        public float Weight;
        public float Lift;

        /// <summary>Share of its health that the unit has lost or got back.</summary>
        public float Share;

        /// <summary>Whether the unit has lost or got back too little health for a number to appear.</summary>
        public bool IsHidden;

        /// <summary>Size of a unit's number in a crowd. Larger numbers would be on its neighbours.</summary>
        public float CrowdSize;
    }
}
