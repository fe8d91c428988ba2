using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.FlyOuts;

namespace Kesh.Client.App.Scenes;

/// <summary>
/// Objects that let rewards fly to their counters, for example to those at the top of the home screen. Battles have no
/// such counters, but they need these objects too, because they use the same reward windows.
/// </summary>
internal static class FlyOutBindings
{
    public static void AddFlyOuts(this Bindings bindings)
    {
        bindings.Single<MoneyEffect>();
        bindings.Single<RewardAnchors>(atOnce: true);
        bindings.Single<WrappersContainer>();
        bindings.Single<EmitterInPlace>();
        bindings.Single<EmitterToAnchor>();

        // The amounts that the counters show.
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
