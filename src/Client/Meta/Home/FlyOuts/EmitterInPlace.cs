using Kesh.Client.Foundation.Pools;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Lets icons burst out of a reward and fade where they are.</summary>
public sealed class EmitterInPlace(DB facts, RewardAnchors anchors, UiSharedPool pool)
    : EmitterBase(facts.GetFirst<EmitterInPlaceSettings>(), anchors, pool)
{
    /// <param name="source">The element out of which the icons burst.</param>
    /// <param name="delay">Time before the first icon appears, in seconds.</param>
    public void Emit(Node source, CurrencyType currency, float delay)
    {
        for (var i = 0; i < Settings.Count; i++)
        {
            if (GetIcon(source.WorldPosition, currency) is { } icon)
            {
                var sequence = BeginSequence(icon, source, delay + (i * Settings.Delay));
                sequence.AppendInterval(Settings.FlightTime);
                EndSequence(sequence, icon);
            }
        }
    }
}
