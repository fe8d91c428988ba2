/*
 * Shows notifications and answers requests that help developers inspect the user interface.
 * Initialize calls SubscribeDeveloperRequests, whose subscriptions end with the controller.
 * GetUniversalLinkString is the core: it finds a view below the canvas, builds a link to it and
 * follows that link to prove that it works. The copy requests put its result on the clipboard, and
 * DumpScreens logs it for each element with a role. The links depend on _cache for the window's
 * index and on _uiStack for the check, so they work only for open screens.
 */
using System.Text;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <content>Notifications, and commands for developers.</content>
public sealed partial class UIController
{
    /// <summary>
    /// Minimum number of open screens at which <see cref="DebugEvent.GoBack"/> closes the top one. With fewer, it could
    /// leave no usable screen.
    /// </summary>
    private const int FewestToGoBack = 3;

    /// <summary>
    /// Returns a link, as text, to the element with this role in the first view for which <paramref name="isView"/> is
    /// true. Returns an error message if no link can lead there.
    /// </summary>
    public string GetUniversalLinkString<T>(Predicate<ReferenceView> isView, T role)
        where T : struct, Enum
    {
        var views = new List<ReferenceView>();
        // Inactive views are searched, too, so a view in a closed screen is found. It still gets
        // the error message, because GetView looks only at screens on the stack.
        CanvasNode.GetAllInChildren(views, includeInactive: true);
        var view = views.Find(isView);
        var window = view?.Node.GetInParents<Window>();
        if (view == null || window == null)
        {
            return Unreachable(view, role);
        }

        // The index is the window's position in its screen's cached list: for [A, B], a view in B
        // gets 1. It is -1 if the window isn't in that list, as with those from
        // ScreenInstaller.Always, which Initialize creates without caching them.
        var link = new RefLink<T>
        {
            ScreenInstallerId = _screenInstaller.Id,
            Screen = window.ScreenType,
            WindowIndex = _cache.GetValueOrDefault(window.ScreenType)?.IndexOf(window) ?? -1,
            Role = role,
        };
        link.Path.AddRange(window.Refs.GetPathToView(view));
        // Test the index first, because GetView uses it to access a list, and -1 would throw. Then
        // follow the link and compare, since a path could also end at a different view.
        return link.WindowIndex >= 0 && TryGetView(link, out var reached) && reached == view
            ? link.Serialize()
            : Unreachable(view, role);
    }

    public void CopyLink<T>(Predicate<ReferenceView> isView, T role)
        where T : struct, Enum
    {
        // If no link can lead to the element, this is the error message, and it is copied just the
        // same.
        var text = GetUniversalLinkString(isView, role);
        Log.Info($"path = {text}");
        _canvas.Stage.Clipboard.Text = text;
    }

    /// <summary>
    /// The view may be null if the search found none. The path is then left blank.
    /// </summary>
    private static string Unreachable<T>(ReferenceView? view, T role) =>
        $"Unreachable role: {typeof(T).Name}.{role}, RV scene path: {view?.Node.GetScenePath()}";

    private void SubscribeDeveloperRequests()
    {
        Streams.AddRange(
            _subscription,
            Streams.Subscribe(UiEvent.DumpScreens, DumpScreens),
            Streams.Subscribe(DebugEvent.GoBack, OnDebugGoBack),
            Streams.Subscribe(DebugEvent.DisableUiObjects, HideEverything));
        // Each of these events carries the element itself. Its type selects the list in which
        // CopyOn looks for it.
        CopyOn<TextRole, TextReference>(EditorEvent.CopyTextLink, static view => view.Texts);
        CopyOn<ImageRole, ImageReference>(EditorEvent.CopyImageLink, static view => view.Images);
        CopyOn<ButtonRole, ButtonReference>(EditorEvent.CopyButtonLink, static view => view.Buttons);
        CopyOn<ToggleRole, ToggleReference>(EditorEvent.CopyToggleLink, static view => view.Toggles);
        CopyOn<SliderRole, SliderReference>(EditorEvent.CopySliderLink, static view => view.Sliders);
        CopyOn<ObjectRole, ObjectReference>(EditorEvent.CopyObjectLink, static view => view.Objects);
        CopyOn<DropdownRole, DropdownReference>(EditorEvent.CopyDropdownLink, static view => view.Dropdowns);
        CopyOn<ScrollerRole, ScrollerReference>(EditorEvent.CopyScrollerLink, static view => view.Scrollers);
        CopyOn<TextInputRole, TextInputReference>(EditorEvent.CopyTextInputLink, static view => view.TextsInputs);

        // Finds the view by asking which one lists the element, then links to that view with the
        // element's own role. The subscription goes to _subscription, so Dispose ends it.
        void CopyOn<TRole, TRef>(EditorEvent request, Func<ReferenceView, List<TRef>> elementsOf)
            where TRole : struct, Enum
            where TRef : BaseReference<TRole> =>
            _subscription.Add(Streams.Subscribe<TRef>(
                request, element => CopyLink(view => elementsOf(view).Contains(element), element.Role)));
    }

    private void ShowNotification(string text)
    {
        // Without a loaded effect there is nothing to show the text with, so the notification is
        // dropped.
        if (ResourceManagerExt.LoadResource<Template>(_settings.FxDisabled, nullable: false) is { } effect)
        {
            Notice.Show(_pool, effect, CanvasNode, text);
        }
    }

    private void OnDebugGoBack()
    {
        // With three open screens the top one closes; with two nothing happens. The count is
        // tested first, so the stack can't be empty when its last entry is read.
        if (_uiStack.Count >= FewestToGoBack && _uiStack[^1].Screen != ScreenType.TutorialDialog)
        {
            // Close works by type, so it also closes other entries of the same screen further
            // down.
            Close(_uiStack[^1].Screen);
        }
    }

    private void HideEverything()
    {
        // This only deactivates the nodes. The stack stays as it is and no ScreenClosed is raised,
        // so the screens still count as open.
        foreach (var child in CanvasNode.Children)
        {
            child.ActiveSelf = false;
        }
    }

    private void DumpScreens()
    {
        var dump = new StringBuilder();
        // Goes from the end of the stack, so the screen opened last comes first in the log.
        for (var i = _uiStack.Count - 1; i >= 0; i--)
        {
            // The console is left out of the dump, as are entries that are no longer open.
            if (_uiStack[i] is not { IsOpened: true, Screen: not ScreenType.Console } entry)
            {
                continue;
            }

            // A new list for each screen keeps the elements of one screen from appearing under the
            // next.
            var views = new List<ReferenceView>();
            foreach (var window in entry.Views)
            {
                window.Node.GetAllInChildren(views);
            }

            dump.AppendLine($"Screen: {entry.Screen}");
            // Buttons and images show their role as a number, texts by name. Buttons pass null for
            // the value, so their lines have no value part.
            Dump<ButtonRole, ButtonReference>("Buttons", views, static view => view.Buttons, static button => $"ButtonRole: {(int)button.Role}", null);
            Dump<TextRole, TextReference>("Texts", views, static view => view.Texts, static text => $"TextRole: {text.Role}", static text => text.Value);
            Dump<ImageRole, ImageReference>(
                "Images", views, static view => view.Images, static image => $"ImageRole: {(int)image.Role}",
                static image => image.Image.Node.Name);
            dump.AppendLine().AppendLine();
        }

        Log.Info(dump.ToString());

        void Dump<TRole, TRef>(
            string title, List<ReferenceView> views, Func<ReferenceView, List<TRef>> elementsOf, Func<TRef, string> nameOf,
            Func<TRef, string>? valueOf)
            where TRole : struct, Enum
            where TRef : BaseReference<TRole>
        {
            // The title is written only with the first element that has a role, so a screen
            // without such buttons, for example, gets no "Buttons" heading.
            var isFirst = true;
            foreach (var view in views)
            {
                var id = view.RefId == "" ? "" : $", ID: \"{view.RefId}\"";
                var tags = view.Tags.Count == 0 ? "" : $", Tags: \"{string.Join(", ", view.Tags)}\"";
                foreach (var element in elementsOf(view).Where(element => element.HasRole))
                {
                    if (isFirst)
                    {
                        isFirst = false;
                        dump.AppendLine($"  {title}");
                    }

                    var value = valueOf == null ? "" : $", Value: \"{valueOf(element)}\"";
                    dump.AppendLine($"    {nameOf(element)}{id}{tags}{value}");
                    // The comparison selects exactly this view, even if others share its ID or
                    // tags. Each call searches the whole canvas again, so the dump gets slow with
                    // many elements. The line holds the error message if the link fails its check.
                    dump.AppendLine($"        universal link: {GetUniversalLinkString(v => v == view, element.Role)}");
                }
            }
        }
    }
}
