/*
 * Lets a state drive sound in two ways: by raising a SoundEvent through Streams, or by replacing
 * the click sound of one role in a ClickSounds table. StateProcessor calls Apply only if IsEmpty
 * is false, and both classes return 0, so a state doesn't wait for its sounds.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.States;

/// <summary>Raises an event for the sound system, for example to play a sound or to stop the music.</summary>
public sealed class SoundDescription(
    SoundEvent soundEvent, AssetLink<SoundActionChainConfig>? chain, AssetLink<SoundContainerConfig>? container, Node? scope)
    : StateDescription
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Sound;

    public override bool IsEmpty => soundEvent == SoundEvent.Undefined || chain is null;

    public override float Apply(StateReference state, ReferenceView view)
    {
        // The event determines what is sent with it: chain and scope, chain alone, container and
        // scope, scope alone, or nothing. A SoundEvent without a case here is silently not raised,
        // so a new one must be added to the group with the matching arguments.
        switch (soundEvent)
        {
            case SoundEvent.ExecuteChain or SoundEvent.StopChain:
                // The cast gives the argument the static type object instead of Node, which is
                // what the compiler sees when it binds the call to Raise.
                Streams.Raise(soundEvent, chain?.Asset, (object?)scope);
                break;
            case SoundEvent.BackgroundTo or SoundEvent.BackgroundResetTo:
                Streams.Raise(soundEvent, chain?.Asset);
                break;
            case SoundEvent.PlayContainer or SoundEvent.StopContainer:
                Streams.Raise(soundEvent, container?.Asset, (object?)scope);
                break;
            case SoundEvent.Stop:
                Streams.Raise(soundEvent, (object?)scope);
                break;
            case SoundEvent.BackgroundToPrevious or SoundEvent.BackgroundReset or SoundEvent.StopMusics or SoundEvent.StopSounds:
                Streams.Raise(soundEvent);
                break;
        }

        // The length of the sound isn't reported, so it can't extend the duration that
        // StateProcessor.Apply returns.
        return 0f;
    }

    protected override string Describe() => $"sound {soundEvent} chain {chain}";
}

/// <summary>Changes the click sound of a role's buttons or toggles until their view is disabled.</summary>
public sealed class ClickSoundDescription<TRole>(
    ClickSounds<TRole>? sounds, TRole role, AssetLink<SoundActionChainConfig>? chain) : StateDescription
    where TRole : struct, Enum
{
    /// <summary>
    /// One generic class serves both kinds of control, so the kind comes from the type argument.
    /// Every role type other than ToggleRole is reported as ButtonSound.
    /// </summary>
    public override StateDescriptionTargetType Type => typeof(TRole) == typeof(Roles.ToggleRole)
        ? StateDescriptionTargetType.ToggleSound
        : StateDescriptionTargetType.ButtonSound;

    /// <summary>
    /// Covers both values that Apply dereferences with "!", so Apply must not be called while this
    /// is true.
    /// </summary>
    public override bool IsEmpty => sounds == null || AbstractAssetLink.IsNullOrEmpty(chain);

    public override float Apply(StateReference state, ReferenceView view)
    {
        sounds!.OverrideSound(role, chain!.Asset);
        return 0f;
    }

    protected override string Describe() => $"undefined {nameof(StateDescriptionTargetType)}";
}
