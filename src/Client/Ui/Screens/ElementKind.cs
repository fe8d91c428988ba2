/*
 * Looks up a button, text or other element by asking all open windows that registered for it.
 * Answer subscribes a screen's views to the query event of one kind, and Find raises that event
 * with a callback that receives every candidate and keeps a matching one. A selector with a
 * universal link is first resolved directly through UIController. Find reads the result right
 * after raising the event, so subscribers must answer synchronously.
 */
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <summary>The kinds of UI elements that tutorials and tests can find in open windows.</summary>
internal static class ElementKinds
{
    /// <summary>
    /// A kind needs its own query event, the list in ReferenceView that holds its elements, and an
    /// info type built from view, screen and reference in this order.
    /// </summary>
    public static readonly ElementKind<ButtonRole, ButtonReference, ScreenButtonInfo> Button =
        new(UiEvent.GetScreenButton, static view => view.Buttons, static (v, s, r) => new(v, s, r));

    public static readonly ElementKind<TextRole, TextReference, ScreenTextInfo> Text =
        new(UiEvent.GetScreenText, static view => view.Texts, static (v, s, r) => new(v, s, r));

    public static readonly ElementKind<ImageRole, ImageReference, ScreenImageInfo> Image =
        new(UiEvent.GetScreenImage, static view => view.Images, static (v, s, r) => new(v, s, r));

    public static readonly ElementKind<TextInputRole, TextInputReference, ScreenTextInputInfo> TextInput =
        new(UiEvent.GetScreenTextInput, static view => view.TextsInputs, static (v, s, r) => new(v, s, r));

    public static readonly ElementKind<DropdownRole, DropdownReference, ScreenDropdownInfo> Dropdown =
        new(UiEvent.GetScreenDropdown, static view => view.Dropdowns, static (v, s, r) => new(v, s, r));

    public static readonly ElementKind<ToggleRole, ToggleReference, ScreenToggleInfo> Toggle =
        new(UiEvent.GetScreenToggle, static view => view.Toggles, static (v, s, r) => new(v, s, r));

    /// <summary>
    /// Video players match by screen and role alone, even if the selector asks for an id or a tag.
    /// </summary>
    public static readonly ElementKind<VideoPlayerRole, VideoPlayerReference, ScreenVideoPlayerInfo> VideoPlayer =
        new(UiEvent.GetScreenVideoPlayer, static view => view.VideoPlayers, static (v, s, r) => new(v, s, r)) { IgnoresIdAndTag = true };

    public static readonly ElementKind<ScrollerRole, ScrollerReference, ScreenScrollerInfo> Scroller =
        new(UiEvent.GetScreenScroller, static view => view.Scrollers, static (v, s, r) => new(v, s, r));
}

/// <summary>Finds UI elements of one kind for tutorials and tests.</summary>
internal sealed class ElementKind<TRole, TRef, TInfo>(
    UiEvent query, Func<ReferenceView, List<TRef>> elementsOf, Func<ReferenceView, ScreenType, TRef, TInfo> answer)
    where TRole : struct, Enum
    where TRef : BaseReference<TRole>
    where TInfo : struct, IScreenElementInfo<TRef>
{
    /// <summary>
    /// Affects only the search by event; the search by link checks neither id nor tag for any kind.
    /// </summary>
    public bool IgnoresIdAndTag { get; init; }

    /// <summary>
    /// Makes <see cref="Find"/> search these views, too, until the result is disposed. Elements without a role are
    /// ignored.
    /// </summary>
    public IDisposable Answer(List<ReferenceView> views, ScreenType screen) => Streams.Subscribe<Action<TInfo>>(query, tell =>
    {
        // Runs anew for each query on the caller's own list, so views added later are found. The
        // callback must not change the list during the loop.
        foreach (var view in views)
        {
            foreach (var element in elementsOf(view))
            {
                if (element.HasRole)
                {
                    tell(answer(view, screen, element));
                }
            }
        }
    });

    /// <summary>
    /// Finds the element that the selector describes. A selector without a link finds the last registered element that
    /// matches.
    /// </summary>
    public TInfo? Find(ReferenceSelector<TRole> selector, string? id = null)
    {
        // If the link's view is missing or has no element with the link's role, the search goes on
        // below. Here the first match in the view wins, and the id argument is ignored.
        if (selector is { Type: LinkType.Universal, Link: { } link } && UIController.TryGetView(link, out var linked) &&
            elementsOf(linked).Find(element => element.Is(link.Role)) is { } found)
        {
            return answer(linked, link.Screen, found);
        }

        TInfo? accepted = null;
        Streams.Raise(query, (Action<TInfo>)(info =>
        {
            if (info.Screen == selector.Screen && info.Ref.Is(selector.Role) && (IgnoresIdAndTag || FitsView(info.View)))
            {
                // Overwrites an earlier match, so if two views fit, the one that answers later is
                // returned.
                accepted = info;
            }
        }));
        if (accepted == null)
        {
            Log.Warning($"#selectors# unsatisfied selector: {selector}");
        }

        return accepted;

        // The id argument replaces the selector's id only if WithId is set: with selector id "a"
        // and argument "b", RefId must be "b"; without WithId, neither counts.
        bool FitsView(ReferenceView view) =>
            (!selector.WithId || view.RefId == (id ?? selector.Id)) && (!selector.WithTag || view.Tags.Contains(selector.Tag));
    }
}
