using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Text;

namespace Kesh.Client.Ui.Links;

public enum LinkType
{
    /// <summary>
    /// Finds the element by its screen type and role. The selector can also ask for the view's id and tag.
    /// </summary>
    Common,

    /// <summary>Finds the element by the text of a <see cref="RefLink{T}"/>.</summary>
    Universal,
}

/// <summary>Selects a UI element for tutorials and tests.</summary>
public class ReferenceSelector<T>
    where T : struct, Enum
{
    public LinkType Type { get; set; }

    public string TextLink { get; set; } = "";

    public ScreenType Screen { get; set; }

    public T Role { get; set; }

    public bool WithId { get; set; }

    public string Id { get; set; } = "";

    public bool WithTag { get; set; }

    public string Tag { get; set; } = "";

    public RefLink<T>? Link => RefLink<T>.Parse(TextLink);

    public bool Match(ScreenType screen, T role, string? id, string? tag) =>
        screen == Screen
        && EqualityComparer<T>.Default.Equals(role, Role)
        && ((id.IsEmpty() && !WithId) || (WithId && !id.IsEmpty() && id == Id))
        && ((tag.IsEmpty() && !WithTag) || (WithTag && !tag.IsEmpty() && tag == Tag));

    public string GetReadableDescription() =>
        $" {Role}{(WithId ? $" с ID \"{Id}\"" : "")}{(WithTag ? $" с тегом \"{Tag}\"" : "")} в окне \"{Screen}\"";

    public override string ToString() => $"{typeof(T).Name} {GetReadableDescription()}";
}

public sealed class ButtonSelector : ReferenceSelector<ButtonRole>
{
    /// <summary>
    /// Whether the player clicked the selected button. The id and tags are compared only if the selector asks for them.
    /// </summary>
    public bool Match(ClickInfo click) =>
        click.Screen == Screen
        && click.ButtonRole == Role
        && (!WithId || (!click.Id.IsEmpty() && click.Id == Id))
        && (!WithTag || click.Tags?.Contains(Tag) == true);
}

public sealed class TextSelector : ReferenceSelector<TextRole>;

public sealed class ImageSelector : ReferenceSelector<ImageRole>;

public sealed class TextInputSelector : ReferenceSelector<TextInputRole>;

public sealed class DropdownSelector : ReferenceSelector<DropdownRole>;

public sealed class ToggleSelector : ReferenceSelector<ToggleRole>;

public sealed class VideoPlayerSelector : ReferenceSelector<VideoPlayerRole>;

public sealed class ScrollerSelector : ReferenceSelector<ScrollerRole>;
