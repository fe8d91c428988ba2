using System.Numerics;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Recognizes when the player shakes the device. The slow movements of a hand that holds it don't count.
/// </summary>
internal sealed class ShakeDetector
{
    private const float FilterFactor = 0.016666668f;
    private const float Threshold = 2f;
    private const double Pause = 1.0;

    private Vector3 _lowPassValue;
    private double _lastShakeTime;

    public void Start(Vector3 acceleration) => _lowPassValue = acceleration;

    public bool Step(Vector3 acceleration, double time)
    {
        _lowPassValue = Vector3.Lerp(_lowPassValue, acceleration, FilterFactor);
        if ((acceleration - _lowPassValue).LengthSquared() < Threshold * Threshold || time - _lastShakeTime <= Pause)
        {
            return false;
        }

        _lastShakeTime = time;
        return true;
    }
}
