using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Foundation;

/// <summary>What the whole program knows about itself. A new observer hears the present value at once.</summary>
public sealed class AppContext
{
    public const int FpsSamples = 60;

    /// <summary>Screens are being built under the splash.</summary>
    public ReactiveProperty<bool> IsUiPreloading { get; } = new(false);

    public ReactiveProperty<bool> IsRegionPinging { get; } = new(false);

    /// <summary>A rewarded video can be shown now.</summary>
    public ReactiveProperty<bool> IsAdAvail { get; } = new(false);

    public ReactiveProperty<AppPhase> AppPhase { get; } = new(Foundation.AppPhase.Unknown);

    public ReactiveProperty<ScreenType> TopScreen { get; } = new(ScreenType.Undefined);

    /// <summary>The last second's frames.</summary>
    public FixedQueue<float> Fps { get; } = new(FpsSamples);

    /// <summary>Of the last second; 0 before the first frame.</summary>
    public float AverageFps
    {
        get
        {
            var sum = 0f;
            foreach (var fps in Fps.Queue)
            {
                sum += fps;
            }

            return sum / Math.Max(1, Fps.Queue.Count);
        }
    }

    /// <summary>Until the home screen was shown once.</summary>
    public ReactiveProperty<bool> IsFirstLoading { get; } = new(true);
}
