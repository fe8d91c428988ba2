using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.FlyOuts;

namespace Kesh.Client.App.Scenes;

/// <summary>What rewards need to fly to the bars. Battles have no bars, but the same reward screens.</summary>
internal static class FlyOutBindings
{
    public static void AddFlyOuts(this Bindings bindings)
    {
        bindings.Single<MoneyEffect>();
        bindings.Single<RewardAnchors>(atOnce: true);
        bindings.Single<WrappersContainer>();
        bindings.Single<EmitterInPlace>();
        bindings.Single<EmitterToAnchor>();

        // The amounts as the bars show them.
        bindings.Single<CastleExperienceWrapper>();
        bindings.Single<GoldWrapper>();
        bindings.Single<GemsWrapper>();
        bindings.Single<RatingWrapper>();
        bindings.Single<TokenWrapper>();
        bindings.Single<EventPointsWrapper>();
        bindings.Single<KeysWrapper>();
        bindings.Single<DoubleTokenWrapper>();
    }
}
