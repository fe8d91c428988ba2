using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>Fields of the native events that the game reads. Each kind of event has only some of them.</summary>
[StructLayout(LayoutKind.Explicit)]
internal readonly struct SdlEvent
{
    [FieldOffset(0)]
    public readonly uint Type;

    [FieldOffset(16)]
    public readonly byte Button;

    [FieldOffset(16)]
    public readonly int KeyPlace;

    [FieldOffset(20)]
    public readonly int X;

    [FieldOffset(24)]
    public readonly int Y;

    /// <summary>
    /// Number of steps that the wheel has turned to the right. Touchpads also report parts of a step.
    /// </summary>
    [FieldOffset(28)]
    public readonly float StepsX;

    /// <summary>Like <see cref="StepsX"/>, but up.</summary>
    [FieldOffset(32)]
    public readonly float StepsY;
}
