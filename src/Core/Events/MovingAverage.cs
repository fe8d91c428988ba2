namespace Kesh.Core.Events;

/// <summary>The average of the latest samples.</summary>
public sealed class MovingAverage(int windowSize)
{
    private readonly Queue<float> _samples = new();
    private float _sum;

    /// <summary>Notifies its observers after every sample.</summary>
    public ReactiveStream<float> Average { get; } = new();

    public void ComputeAverage(float newSample)
    {
        _sum += newSample;
        _samples.Enqueue(newSample);
        if (_samples.Count > windowSize)
        {
            _sum -= _samples.Dequeue();
        }

        Average.Value = _sum / _samples.Count;
    }
}
