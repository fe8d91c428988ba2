using System.Numerics;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Moves a unit's figure while its ring and its bars stay on the ground: it falls onto the field, leaps at the unit
/// that it strikes, staggers when it is hit, flies when it is thrown, gets up again when it is revived, and leaps away
/// when it leaves.
/// </summary>
/// <remarks>
/// The movements can overlap. Times are in seconds of the fight, and lengths are in units of the drawings. A figure is
/// about 1.5 of these units high.
/// </remarks>
public sealed class UnitMotion(Node body)
{
    /// <summary>Longest time for which a figure leans back and leaps before its blow lands.</summary>
    private const float LongestLeap = 0.3f;

    /// <summary>Height of a normal leap. It grows with the square of the blow's weight.</summary>
    private const float LeapHeight = 0.2f;

    /// <summary>
    /// How long a figure that has leapt waits for its blow to land. Then it returns, because the blow was interrupted.
    /// </summary>
    private const float Patience = 0.1f;

    private const float PushLength = 0.26f;
    private const float PushSquash = 0.2f;
    private const float FlightSeconds = 0.42f;
    private const float FlightHeight = 1.1f;

    /// <summary>Weight with which a thrown unit lands, as for a blow.</summary>
    private const float FlightWeight = 2.5f;

    /// <summary>Weight with which a unit lands that has fallen onto the field, as for a blow.</summary>
    private const float FallWeight = 4.5f;

    /// <summary>
    /// How far a flight swings to its right, so that two units that change places pass each other.
    /// </summary>
    private const float FlightSwing = 0.4f;

    /// <summary>
    /// Time in which the figure's place adapts when a movement starts, ends early or is replaced by another one.
    /// </summary>
    private const float BlendSeconds = 0.12f;

    /// <summary>Distance from the place towards the enemy, over the share of the leap.</summary>
    private static readonly Curve Leap = Curve.Parse("0:0 0.5:-0.16~in 1:0.32");

    /// <summary>Share of the leap's height, over the share of the leap.</summary>
    private static readonly Curve LeapRise = Curve.Parse("0:0 0.55:1~in 1:0");

    /// <summary>Distance from the place towards the enemy, over the time since the blow has landed.</summary>
    private static readonly Curve Return = Curve.Parse("0:0.32 0.06:0.3 0.26:0");

    /// <summary>
    /// How flat the figure is after a leap of normal height, over the time since the blow has landed.
    /// </summary>
    private static readonly Curve Landing = Curve.Parse("0:0~out 0.04:0.07 0.2:0");

    private static readonly Curve Stagger = Curve.Parse("0:0~out 0.05:1 0.24:0");
    /// <summary>Height above the ground, over the time since the figure has appeared there.</summary>
    private static readonly Curve Falling = Curve.Parse("0:1.4 0.05:1.3~in 0.16:0");

    private static readonly Curve FlightRise = Curve.Parse("0:0~out 0.5:1~in 1:0");
    private static readonly Curve Rising = Curve.Parse("0:1,1~out 0.12:1.25,0.35 0.24:1.2,0.4~out 0.38:0.86,1.2 0.55:1,1", 2);
    private static readonly Curve RisingLeap = Curve.Parse("0:0 0.24:0~out 0.38:0.35~in 0.52:0");

    /// <summary>Width and height of a leaving figure, over the share of the way.</summary>
    private static readonly Curve Leaving = Curve.Parse("0:1,1~out 0.3:1.2,0.7 0.55:0.85,1.15~in 1:0,0", 2);

    private static readonly Curve LeavingLeap = Curve.Parse("0:0 0.3:0~out 0.75:0.6~in 1:0.4");

    private Vector2 _towards;
    private float _weight;
    private float _leapSeconds;
    private float _untilBlow;
    private bool _isLeaping;
    private float _sinceBlow = float.PositiveInfinity;
    private Vector2 _push;
    private float _pushStrength;
    private float _sincePush = float.PositiveInfinity;
    private float _sinceRevival = float.PositiveInfinity;
    private float _sinceAppearance = float.PositiveInfinity;
    private float _left;
    private Vector2 _flightWay;

    /// <summary>Way from the straight line of the flight to the figure.</summary>
    private Vector2 _arc;

    private Vector2 _arcBefore;
    private float _turnedBefore;
    private float _turned;
    private float _flightTime = float.PositiveInfinity;
    private float _sway;
    private float _swaySeconds;
    private float _swayed;

    /// <summary>Difference between the figure and its current movements, which shrinks to nothing.</summary>
    private Pose _difference;

    private float _sinceChange = BlendSeconds;

    /// <summary>Speed of the fight; 1 is normal.</summary>
    public float Speed { get; set; } = 1f;

    /// <summary>Way from the unit's place to the figure.</summary>
    public Vector2 Offset { get; private set; }

    /// <summary>
    /// Way from the unit's place to the ground below the figure while it flies, in world units. The ring and the bars
    /// are there, too.
    /// </summary>
    public Vector2 Flown { get; private set; }

    /// <summary>Whether the figure was thrown, or falls onto the field, and hasn't landed yet.</summary>
    public bool IsInAir => IsFlying || _sinceAppearance < Falling.Length;

    private bool IsFlying => _flightTime < FlightSeconds;

    private bool IsStill =>
        !_isLeaping && _sinceBlow > Return.Length && _sincePush > Stagger.Length && _sinceRevival > Rising.Length
        && _sinceAppearance > Falling.Length + Landing.Length
        && _flightTime > FlightSeconds + Landing.Length && _sway == 0f && _left == 0f && _sinceChange >= BlendSeconds;

    /// <summary>Ends all movements at once and puts the figure back at its place.</summary>
    public void Reset()
    {
        _isLeaping = false;
        _sinceBlow = _sincePush = _sinceRevival = _sinceAppearance = _flightTime = float.PositiveInfinity;
        _sinceChange = BlendSeconds;
        _sway = _left = 0f;
        Speed = 1f;
        Flown = Vector2.Zero;
        Put(Pose.Still, 0f);
    }

    /// <summary>Lets the figure appear above its place and fall down.</summary>
    public void Fall() => _sinceAppearance = 0f;

    /// <summary>Lets the figure crouch, leap up and vanish.</summary>
    /// <param name="share">How much of that has happened, from 0 to 1.</param>
    public void Leave(float share) => _left = share;

    /// <param name="towards">Direction of the enemy on the screen, with a length of 1.</param>
    /// <param name="weight">Weight of the blow; 1 is normal.</param>
    /// <param name="delay">Time until the blow lands.</param>
    public void BeginBlow(Vector2 towards, float weight, float delay)
    {
        var before = GetPose();
        (_towards, _weight, _leapSeconds) = (towards, weight, MathF.Min(LongestLeap, delay));
        (_isLeaping, _untilBlow, _sinceBlow) = (true, delay, float.PositiveInfinity);
        BlendFrom(before);
    }

    /// <summary>Called when the blow lands. It may land sooner than expected.</summary>
    public void Strike()
    {
        if (_isLeaping)
        {
            var before = GetPose();
            (_isLeaping, _sinceBlow) = (false, 0f);
            BlendFrom(before);
        }
    }

    /// <summary>Lets the figure return to its place if its blow hasn't landed yet.</summary>
    public void CancelBlow()
    {
        if (_isLeaping)
        {
            var before = GetPose();
            _isLeaping = false;
            BlendFrom(before);
        }
    }

    /// <param name="away">
    /// Direction of the push on the screen, with a length of 1. If it is 0, the figure is only squashed.
    /// </param>
    /// <param name="strength">From 0 to 1. Weak pushes don't interrupt a stronger one.</param>
    public void Push(Vector2 away, float strength)
    {
        if (strength > _pushStrength * Stagger.At(_sincePush))
        {
            var before = GetPose();
            (_push, _pushStrength, _sincePush) = (away, strength, 0f);
            BlendFrom(before);
        }
    }

    public void GetUp()
    {
        var before = GetPose();
        _sinceRevival = 0f;
        BlendFrom(before);
    }

    /// <summary>Lets the figure fly to its unit's new place with a somersault.</summary>
    /// <param name="way">
    /// The way from the new place to the ground below the figure, in world units. The figure may still be in the air.
    /// </param>
    public void Fly(Vector2 way)
    {
        _flightWay = Flown = way;
        (_arcBefore, _turnedBefore) = IsFlying ? (_arc, _turned) : (Vector2.Zero, 0f);
        _flightTime = 0f;
    }

    /// <summary>Lets the figure sway on its feet until this is called again.</summary>
    /// <param name="degrees">How far it sways to each side; 0 lets it stand upright again.</param>
    /// <param name="seconds">Time in which it sways to both sides and back to the middle.</param>
    public void Sway(float degrees, float seconds)
    {
        if (degrees != _sway || (degrees != 0f && seconds != _swaySeconds))
        {
            var before = GetPose();
            (_sway, _swaySeconds, _swayed) = (degrees, seconds, 0f);
            BlendFrom(before);
        }
    }

    /// <param name="height">Height of the figure. It turns around its middle.</param>
    public void Advance(float seconds, float height)
    {
        if (IsStill)
        {
            return;
        }

        seconds *= Speed;
        _untilBlow -= seconds;
        _sinceBlow += seconds;
        _sincePush += seconds;
        _sinceRevival += seconds;
        _sinceAppearance += seconds;
        _flightTime += seconds;
        _swayed += seconds;
        _sinceChange += seconds;
        if (_untilBlow < -Patience)
        {
            CancelBlow();
        }

        var pose = GetPose();
        if (IsFlying)
        {
            var share = _flightTime / FlightSeconds;
            var rise = FlightRise.At(share);
            var swing = new Vector2(-_flightWay.Y, _flightWay.X) * (FlightSwing / MathF.Max(1f, _flightWay.Length()));
            Flown = _flightWay * (1f - share);
            _arc = (_arcBefore * (1f - share)) + ((swing + new Vector2(0f, FlightHeight)) * rise);
            pose.Move += _arc;
            _turned = pose.Turn = float.Lerp(_turnedBefore, _flightWay.Y > 0f ? 360f : -360f, share);
        }
        else
        {
            Flown = Vector2.Zero;
        }

        Put(pose, height / 2f);
    }

    private void BlendFrom(in Pose before)
    {
        _sinceChange = BlendSeconds;
        _difference = before - GetPose();
        _sinceChange = 0f;
    }

    private Pose GetPose()
    {
        var pose = Pose.Still;
        if (_isLeaping)
        {
            var share = 1f - (_untilBlow / _leapSeconds);
            pose.Move += (_towards * Leap.At(share)) + new Vector2(0f, LeapRise.At(share) * LeapHeight * _weight * _weight);
        }
        else if (_sinceBlow < Return.Length)
        {
            pose.Move += _towards * Return.At(_sinceBlow);
            pose.Flatten(Landing.At(_sinceBlow) * _weight);
        }

        if (_sincePush < Stagger.Length)
        {
            var stagger = Stagger.At(_sincePush) * _pushStrength;
            pose.Move += _push * (PushLength * stagger);
            pose.Flatten(PushSquash * stagger);
        }

        if (_sinceRevival < Rising.Length)
        {
            pose.Move += new Vector2(0f, RisingLeap.At(_sinceRevival));
            pose.Size *= Rising.At2(_sinceRevival);
        }

        if (_sinceAppearance < Falling.Length + Landing.Length)
        {
            pose.Move += new Vector2(0f, Falling.At(_sinceAppearance));
            pose.Flatten(Landing.At(_sinceAppearance - Falling.Length) * FallWeight);
        }

        if (_flightTime > FlightSeconds && _flightTime < FlightSeconds + Landing.Length)
        {
            pose.Flatten(Landing.At(_flightTime - FlightSeconds) * FlightWeight);
        }

        if (_left > 0f)
        {
            pose.Move += new Vector2(0f, LeavingLeap.At(_left));
            pose.Size *= Leaving.At2(_left);
        }

        if (_sway != 0f)
        {
            pose.Lean += _sway * MathF.Sin(MathF.Tau * _swayed / _swaySeconds);
        }

        return _sinceChange < BlendSeconds ? pose + (_difference * Fade(_sinceChange / BlendSeconds)) : pose;

        static float Fade(float share) => (1f - share) * (1f - share) * (1f + (2f * share));
    }

    private void Put(in Pose pose, float middle)
    {
        Offset = pose.Move;
        body.LocalScale = pose.Size;
        body.LocalRotation = pose.Turn + pose.Lean;
        // The node turns around its feet, so move it back by the way that the middle has made.
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(pose.Turn));
        body.LocalPosition = pose.Move + (new Vector2(sin, 1f - cos) * (middle * pose.Size.Y));
    }

    /// <param name="Turn">Rotation around the figure's middle, in degrees.</param>
    /// <param name="Lean">Rotation around its feet, in degrees.</param>
    private record struct Pose(Vector2 Move, Vector2 Size, float Turn = 0f, float Lean = 0f)
    {
        public static readonly Pose Still = new(Vector2.Zero, Vector2.One);

        public void Flatten(float share) => Size *= new Vector2(1f + (share / 2f), 1f - share);

        public static Pose operator +(in Pose a, in Pose b) => new(a.Move + b.Move, a.Size + b.Size, Lean: a.Lean + b.Lean);

        public static Pose operator -(in Pose a, in Pose b) => new(a.Move - b.Move, a.Size - b.Size, Lean: a.Lean - b.Lean);

        public static Pose operator *(in Pose pose, float factor) => new(pose.Move * factor, pose.Size * factor, Lean: pose.Lean * factor);
    }
}
