/*
 * Holds groups of checklist items, each with a completion flag. ClearChecklist resets the flags
 * but keeps the groups and their texts. GetIdGuiColor derives its colour from the flag at each
 * call, so it returns white again after a reset.
 */
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>What people who design a window should look at before it is finished.</summary>
public sealed class UiInspectionChecklist : Fact
{
    public List<ChecklistGroup> Groups { get; set; } = [];

    public void ClearChecklist()
    {
        foreach (var member in Groups.SelectMany(static group => group.Checklist))
        {
            member.Complete = false;
        }
    }
}

public sealed class ChecklistGroup
{
    public string Name { get; set; } = "";

    public List<GroupMember> Checklist { get; set; } = [];
}

public sealed class GroupMember
{
    private static readonly Rgba Green = new(84, 255, 13);

    public bool Complete { get; set; }

    public string Text { get; set; } = "";

    public Rgba GetIdGuiColor() => Complete ? Green : Rgba.White;
}
