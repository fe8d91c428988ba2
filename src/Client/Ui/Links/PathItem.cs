/*
 * Describes one step of a path through nested views, and converts it to and from the text that
 * RefLink puts between the brackets of "Path[...]". Parse and GetDataPath are counterparts, so a
 * change to the format of one must be made in the other. RefLink.Follow calls Transit on each step
 * in turn and passes the resulting view to the next. The transition decides which role and index
 * count; the others keep their defaults.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Text;

namespace Kesh.Client.Ui.Links;

/// <summary>
/// The names are part of a link's text, so renaming one makes existing links unreadable. Unknown
/// must stay first, because a default PathItem has to be an unknown step, which RefLink drops when
/// it reads a link.
/// </summary>
public enum Transition { Unknown, InnerRef, Container, Scroller }

/// <summary>A step from a view to another view inside it.</summary>
public readonly record struct PathItem(
    Transition Transition,
    InnerRefRole InnerRefRole = default,
    ContainerRole ContainerRole = default,
    int ContainerIndex = 0,
    ScrollerRole ScrollerRole = default,
    int ScrollerItemIndex = 0)
{
    public static PathItem To(InnerRefRole role) => new(Transition.InnerRef, InnerRefRole: role);

    public static PathItem To(ContainerRole role, int index) =>
        new(Transition.Container, ContainerRole: role, ContainerIndex: index);

    public static PathItem To(ScrollerRole role, int index) =>
        new(Transition.Scroller, ScrollerRole: role, ScrollerItemIndex: index);

    /// <summary>Reads a step. If the text doesn't have the form of a step, the result is an unknown step.</summary>
    public static PathItem Parse(string data)
    {
        if (data.Split('|') is not [var kind, var target, ..] || !Enum.TryParse(kind, out Transition transition))
        {
            return default;
        }

        if (transition == Transition.InnerRef)
        {
            // A role that can't be read becomes the default role, but the step keeps its kind and
            // isn't unknown.
            return To(RoleNames.Read(target, default(InnerRefRole)));
        }

        // For example, "ContainerRole.X/3" is split into the role's text and the index 3.
        if (target.Split('/') is not [var role, var index, ..])
        {
            return default;
        }

        return transition switch
        {
            Transition.Container => To(RoleNames.Read(role, default(ContainerRole)), index.ToInt()),
            Transition.Scroller => To(RoleNames.Read(role, default(ScrollerRole)), index.ToInt()),
            _ => default,
        };
    }

    public string? GetDataPath() => Transition switch
    {
        Transition.InnerRef => $"{Transition}|{nameof(InnerRefRole)}.{InnerRefRole}",
        Transition.Container => $"{Transition}|{nameof(ContainerRole)}.{ContainerRole}/{ContainerIndex}",
        Transition.Scroller => $"{Transition}|{nameof(ScrollerRole)}.{ScrollerRole}/{ScrollerItemIndex}",
        _ => null,
    };

    /// <summary>
    /// Returns the view to which the step leads, or null if there is none. An unknown step returns the given view.
    /// </summary>
    public ReferenceView? Transit(ReferenceView view)
    {
        switch (Transition)
        {
            case Transition.InnerRef:
                return view.GetInnerRef(InnerRefRole);
            case Transition.Container:
                return Item(view.GetContainer(ContainerRole));
            case Transition.Scroller:
                // Only cells that are shown now are searched, by their row's index in the data, so
                // a row that is scrolled out of view gives null.
                foreach (var cell in view.GetScroller(ScrollerRole)?.Scroller.ShownCells ?? [])
                {
                    if (cell.DataIndex == ScrollerItemIndex)
                    {
                        return cell.Node.Get<ReferenceView>();
                    }
                }

                return null;
            default:
                return view;
        }
    }

    /// <summary>
    /// The index may come from a link's text and the number of instances can change, so it is
    /// checked here to get null instead of an exception.
    /// </summary>
    private ReferenceView? Item(ContainerView? container) =>
        container != null && ContainerIndex >= 0 && ContainerIndex < container.Instances.Count
            ? container.Instances[ContainerIndex].Get<ReferenceView>()
            : null;
}
