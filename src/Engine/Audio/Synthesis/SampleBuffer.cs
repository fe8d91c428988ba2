using System.Runtime.InteropServices;

namespace Kesh.Engine.Audio.Synthesis;

/// <summary>
/// Samples that aren't in the managed heap. Those of a piece of music take up to 30 MB, which a garbage collection
/// would return to the system only much later.
/// </summary>
internal sealed unsafe class SampleBuffer(int length) : IDisposable
{
    private float* _start = (float*)NativeMemory.AllocZeroed((nuint)length, sizeof(float));

    /// <summary>The samples, which are 0 at first; empty after <see cref="Dispose"/>.</summary>
    public Span<float> Samples => _start == null ? [] : new Span<float>(_start, length);

    public void Dispose()
    {
        NativeMemory.Free(_start);
        _start = null;
    }
}
