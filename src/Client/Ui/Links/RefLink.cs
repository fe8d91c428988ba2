using System.Text;
using Kesh.Client.Ui.Views;
using Kesh.Core.Text;

namespace Kesh.Client.Ui.Links;

/// <summary>
/// Identifies an element of a window by its role and the path to its view. As text, a link looks like
/// <c>Installer[12]->ScreenType.Home[0]->Path[InnerRef|InnerRefRole.Profile]->ButtonRole.Ok</c>.
/// </summary>
public sealed class RefLink<T>
    where T : struct, Enum
{
    private const string Arrow = "->";

    public int ScreenInstallerId { get; set; }

    public ScreenType Screen { get; set; }

    /// <summary>Index of the window among all windows of this screen type.</summary>
    public int WindowIndex { get; set; }

    /// <summary>The path from the window's view to the view that contains the element.</summary>
    public List<PathItem> Path { get; } = [];

    public T Role { get; set; }

    public static RefLink<T>? Parse(string? text)
    {
        if (text.IsEmpty())
        {
            return null;
        }

        var link = new RefLink<T>();
        link.Deserialize(text);
        return link;
    }

    public string Serialize()
    {
        var text = new StringBuilder($"Installer[{ScreenInstallerId}]{Arrow}ScreenType.{Screen}[{WindowIndex}]{Arrow}");
        foreach (var step in Path)
        {
            text.Append("Path[").Append(step.GetDataPath()).Append(']').Append(Arrow);
        }

        return text.Append(typeof(T).Name).Append('.').Append(Role).ToString();
    }

    /// <summary>Reads a link. Parts of an unknown kind are ignored.</summary>
    public void Deserialize(string text)
    {
        Path.Clear();
        foreach (var piece in text.Trim().Split(Arrow, StringSplitOptions.RemoveEmptyEntries))
        {
            var inBrackets = piece.SubstringBetween("[", "]") ?? "";
            if (piece.StartsWith("Installer", StringComparison.Ordinal))
            {
                ScreenInstallerId = inBrackets.ToInt();
            }

            if (piece.StartsWith("ScreenType", StringComparison.Ordinal))
            {
                Screen = RoleNames.Read(piece.Split('[')[0], Screen);
                WindowIndex = inBrackets.ToInt();
            }

            if (piece.StartsWith("Path", StringComparison.Ordinal) && PathItem.Parse(inBrackets) is { Transition: not Transition.Unknown } step)
            {
                Path.Add(step);
            }

            if (piece.StartsWith(typeof(T).Name, StringComparison.Ordinal))
            {
                Role = RoleNames.Read(piece, Role);
            }
        }
    }

    /// <summary>Follows the path from a window's own view. Returns null if it leads nowhere.</summary>
    public ReferenceView? Follow(ReferenceView? view)
    {
        foreach (var step in Path)
        {
            view = view == null ? null : step.Transit(view);
        }

        return view;
    }
}
