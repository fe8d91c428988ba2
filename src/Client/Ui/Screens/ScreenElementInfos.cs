/*
 * Carries a found element together with its view and screen from the windows that answer a query
 * to the code that asked. The shared interface lets ElementKind filter every kind with the same
 * code, while each struct keeps the exact reference type for the caller.
 */
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.Screens;

/// <summary>Describes a UI element in an open window.</summary>
public interface IScreenElementInfo<out TRef>
    where TRef : BaseReference
{
    /// <summary>
    /// Its RefId and Tags are what a selector's id and tag are compared with.
    /// </summary>
    ReferenceView View { get; }

    /// <summary>
    /// The screen given to Answer, or the link's screen if the element was found by link.
    /// </summary>
    ScreenType Screen { get; }

    TRef Ref { get; }
}

/// <summary>
/// As a record struct, it equals another info if view, screen and reference are all equal.
/// </summary>
public readonly record struct ScreenButtonInfo(ReferenceView View, ScreenType Screen, ButtonReference Ref)
    : IScreenElementInfo<ButtonReference>;

public readonly record struct ScreenTextInfo(ReferenceView View, ScreenType Screen, TextReference Ref)
    : IScreenElementInfo<TextReference>;

public readonly record struct ScreenTextInputInfo(ReferenceView View, ScreenType Screen, TextInputReference Ref)
    : IScreenElementInfo<TextInputReference>;

public readonly record struct ScreenDropdownInfo(ReferenceView View, ScreenType Screen, DropdownReference Ref)
    : IScreenElementInfo<DropdownReference>;

public readonly record struct ScreenToggleInfo(ReferenceView View, ScreenType Screen, ToggleReference Ref)
    : IScreenElementInfo<ToggleReference>;

public readonly record struct ScreenImageInfo(ReferenceView View, ScreenType Screen, ImageReference Ref)
    : IScreenElementInfo<ImageReference>;

public readonly record struct ScreenScrollerInfo(ReferenceView View, ScreenType Screen, ScrollerReference Ref)
    : IScreenElementInfo<ScrollerReference>;

public readonly record struct ScreenVideoPlayerInfo(ReferenceView View, ScreenType Screen, VideoPlayerReference Ref)
    : IScreenElementInfo<VideoPlayerReference>;
