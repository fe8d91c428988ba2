using System.Numerics;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Lets icons burst out of a reward and fade where they are.</summary>
public sealed class EmitterInPlace(DB facts, RewardAnchors anchors, UiSharedPool pool)
    : EmitterBase(facts.GetFirst<EmitterInPlaceSettings>(), anchors, pool)
{
    /// <param name="delay">Time before the first icon appears, in seconds.</param>
    public void Emit(Vector2 source, CurrencyType currency, float delay)
    {
        for (var i = 0; i < Settings.Count; i++)
        {
            if (GetIcon(source, currency) is { } icon)
            {
                var sequence = BeginSequence(icon, delay + (i * Settings.Delay));
                sequence.AppendInterval(Settings.FlightTime);
                EndSequence(sequence, icon);
            }
        }
    }
}
