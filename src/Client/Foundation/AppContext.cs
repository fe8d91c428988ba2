using Kesh.Content;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Foundation;

/// <summary>The state of the running game, such as the current phase and the window on top.</summary>
public sealed class AppContext
{
    public const int FpsSamples = 60;

    /// <summary>Whether a window is being built in advance, before it is opened.</summary>
    public ReactiveProperty<bool> IsUiPreloading { get; } = new(false);

    public ReactiveProperty<bool> IsRegionPinging { get; } = new(false);

    /// <summary>Whether a rewarded video is available.</summary>
    public ReactiveProperty<bool> IsAdAvail { get; } = new(false);

    public ReactiveProperty<AppPhase> AppPhase { get; } = new(Foundation.AppPhase.Unknown);

    public ReactiveProperty<ScreenType> TopScreen { get; } = new(ScreenType.Undefined);

    /// <summary>
    /// The smoothed frame rate at each of the latest <see cref="FpsSamples"/> frames, in frames per second.
    /// </summary>
    public FixedQueue<float> Fps { get; } = new(FpsSamples);

    /// <summary>Average of <see cref="Fps"/>; 0 before the first frame.</summary>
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

    /// <summary>
    /// Why the latest battle was aborted or couldn't start; null if the player has read the reason. It is kept when the
    /// game reloads.
    /// </summary>
    public BattleErrorType? BattleError { get; set; }

    /// <summary>True until the home screen is opened for the first time.</summary>
    public ReactiveProperty<bool> IsFirstLoading { get; } = new(true);
}
