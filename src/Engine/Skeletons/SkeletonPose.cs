using System.Numerics;

namespace Kesh.Engine.Skeletons;

/// <summary>A visible part of a figure, with its current position and opacity.</summary>
/// <param name="Figure">Index of the figure that the part belongs to.</param>
/// <param name="Part">Index of the part in the figure.</param>
/// <param name="Transform">
/// Transforms the drawing's coordinates to those of the skeleton, which are world units with y pointing up.
/// </param>
public readonly record struct PosedPart(int Figure, int Part, Matrix3x2 Transform, float Alpha);

/// <summary>
/// State of all parts of a skeleton at one time. It is reused for every frame, so that nothing is allocated.
/// </summary>
public sealed class SkeletonPose
{
    private readonly SkeletonData _data;
    private readonly Joint[] _joints;
    private readonly Joint[] _before;
    private readonly Matrix3x2[] _bones;
    private readonly bool[] _shown;
    private readonly PosedPart[] _parts;
    private int _count;

    public SkeletonPose(SkeletonData data)
    {
        _data = data;
        _joints = new Joint[data.Figures.Sum(f => f.Rig.Bones.Length)];
        _before = new Joint[_joints.Length];
        Array.Fill(_before, Joint.Rest);
        _bones = new Matrix3x2[data.Figures.Select(f => f.Rig.Bones.Length).DefaultIfEmpty().Max()];
        _shown = new bool[data.Figures.Select(f => f.Rig.Parts.Length).DefaultIfEmpty().Max()];
        _parts = new PosedPart[data.Figures.Sum(f => f.Rig.Parts.Length)];
        Set(null, 0, false);
    }

    /// <summary>The visible parts, from back to front.</summary>
    public ReadOnlySpan<PosedPart> Parts => _parts.AsSpan(0, _count);

    /// <summary>
    /// Shows the animation as it is at the given time, in seconds. If there is no such animation, shows the rest pose.
    /// </summary>
    public void Set(string? animation, double time, bool isLooping) => Set(_data.Find(animation), time, isLooping, 1f);

    /// <summary>Saves the current pose, so that the next animation can blend in from there.</summary>
    internal void Keep() => _joints.CopyTo(_before, 0);

    /// <param name="weight">
    /// Share of the new animation, from 0 to 1. The rest comes from the pose that <see cref="Keep"/> saved.
    /// </param>
    /// <param name="over">Animation to add on top of the main one. It doesn't loop.</param>
    internal void Set(
        SkeletonData.Motion? motion, double time, bool isLooping, float weight, SkeletonData.Motion? over = null, double overTime = 0)
    {
        _count = 0;
        var firstJoint = 0;
        for (var i = 0; i < _data.Figures.Count; i++)
        {
            var figure = _data.Figures[i];
            var animation = motion?.PerFigure[i];
            var at = LocalTime(animation, time - figure.Delay, isLooping);
            var joints = _joints.AsSpan(firstJoint, figure.Rig.Bones.Length);
            MoveJoints(joints, animation, at);
            if (weight < 1f)
            {
                for (var j = 0; j < joints.Length; j++)
                {
                    joints[j] = Joint.Mix(_before[firstJoint + j], joints[j], weight);
                }
            }

            var added = over?.PerFigure[i];
            var addedAt = LocalTime(added, overTime - figure.Delay, isLooping: false);
            AddMovement(joints, added, addedAt);
            PlaceBones(figure, joints);
            AddParts(i, figure.Rig, joints, (animation, at), (added, addedAt));
            firstJoint += joints.Length;
        }
    }

    private static float LocalTime(RigAnimation? animation, double time, bool isLooping)
    {
        if (animation is not { Length: > 0f })
        {
            return 0f;
        }

        if (!isLooping)
        {
            return (float)Math.Clamp(time, 0.0, animation.Length);
        }

        var rest = time % animation.Length;
        return (float)(rest < 0 ? rest + animation.Length : rest);
    }

    private static void MoveJoints(Span<Joint> joints, RigAnimation? animation, float time)
    {
        joints.Fill(Joint.Rest);
        if (animation == null)
        {
            return;
        }

        foreach (var track in animation.Bones)
        {
            ref var joint = ref joints[track.Bone];
            joint.Turn = track.Turn?.At(time) ?? 0f;
            joint.Move = track.Move?.At2(time) ?? Vector2.Zero;
            joint.Size = track.Size?.At2(time) ?? Vector2.One;
            joint.Alpha = track.Alpha?.At(time) ?? 1f;
        }
    }

    private static void AddMovement(Span<Joint> joints, RigAnimation? animation, float time)
    {
        if (animation == null)
        {
            return;
        }

        foreach (var track in animation.Bones)
        {
            ref var joint = ref joints[track.Bone];
            joint.Turn += track.Turn?.At(time) ?? 0f;
            joint.Move += track.Move?.At2(time) ?? Vector2.Zero;
            joint.Size *= track.Size?.At2(time) ?? Vector2.One;
        }
    }

    private void PlaceBones(Figure figure, Span<Joint> joints)
    {
        var bones = figure.Rig.Bones;
        for (var i = 0; i < bones.Length; i++)
        {
            ref readonly var bone = ref bones[i];
            ref var joint = ref joints[i];
            var carrier = bone.Parent < 0 ? figure.ToWorld : _bones[bone.Parent];
            if (bone.Parent >= 0)
            {
                joint.TotalAlpha = joint.Alpha * joints[bone.Parent].TotalAlpha;
            }
            else
            {
                joint.TotalAlpha = joint.Alpha;
            }

            _bones[i] = joint.Around(bone.At) * carrier;
        }
    }

    private void AddParts(
        int figure, Rig rig, Span<Joint> joints, (RigAnimation? Animation, float Time) main, (RigAnimation? Animation, float Time) over)
    {
        for (var i = 0; i < rig.Parts.Length; i++)
        {
            _shown[i] = rig.Parts[i].IsShown;
        }

        ShowParts(main.Animation, main.Time);
        ShowParts(over.Animation, over.Time);
        int[]? order = null;
        foreach (var key in main.Animation?.Orders ?? [])
        {
            if (key.Time <= main.Time)
            {
                order = key.Parts;
            }
        }

        for (var i = 0; i < rig.Parts.Length; i++)
        {
            var part = order == null ? i : order[i];
            var bone = rig.Parts[part].Bone;
            var alpha = joints[bone].TotalAlpha;
            if (_shown[part] && alpha > 0f)
            {
                _parts[_count++] = new PosedPart(figure, part, _bones[bone], alpha);
            }
        }
    }

    private void ShowParts(RigAnimation? animation, float time)
    {
        if (animation == null)
        {
            return;
        }

        foreach (var track in animation.Shows)
        {
            foreach (var key in track.Keys)
            {
                if (key.Time <= time)
                {
                    _shown[track.Part] = key.IsShown;
                }
            }
        }
    }

    /// <summary>How much a bone differs from the rest pose.</summary>
    private struct Joint
    {
        public static readonly Joint Rest = new() { Size = Vector2.One, Alpha = 1f, TotalAlpha = 1f };

        public float Turn;
        public Vector2 Move;
        public Vector2 Size;
        public float Alpha;

        /// <summary>Opacity of the bone, multiplied by that of all bones above it.</summary>
        public float TotalAlpha;

        public static Joint Mix(in Joint from, in Joint to, float weight) => new()
        {
            Turn = float.Lerp(from.Turn, to.Turn, weight),
            Move = Vector2.Lerp(from.Move, to.Move, weight),
            Size = Vector2.Lerp(from.Size, to.Size, weight),
            Alpha = float.Lerp(from.Alpha, to.Alpha, weight),
        };

        /// <summary>Returns the transformation that scales and rotates around the joint, and then moves.</summary>
        public readonly Matrix3x2 Around(Vector2 center)
        {
            var (sin, cos) = Turn == 0f ? (0f, 1f) : MathF.SinCos(Turn * (MathF.PI / 180f));
            var m = new Matrix3x2(Size.X * cos, Size.X * sin, -Size.Y * sin, Size.Y * cos, 0f, 0f);
            m.Translation = center + Move - Vector2.TransformNormal(center, m);
            return m;
        }
    }
}
