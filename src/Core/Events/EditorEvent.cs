namespace Kesh.Core.Events;

/// <summary>Commands of the authoring tools.</summary>
[Channel(Delivery.Direct)]
public enum EditorEvent
{
    Undefined,
    [Carries("string")] RestartAndRunCommand, // a console command to run after a restart; not used
    [Carries("Action<Storage>")] GetStorage,
    ApplyState, // not used
    AddContainer,
    [Carries("ScrollerItemReference")] AddScrollerItem,
    ValidateReferenceView, // not used
    [Carries("ButtonReference")] CopyButtonLink,
    [Carries("TextReference")] CopyTextLink,
    [Carries("ToggleReference")] CopyToggleLink,
    [Carries("TextInputReference")] CopyTextInputLink,
    [Carries("SliderReference")] CopySliderLink,
    [Carries("ObjectReference")] CopyObjectLink,
    [Carries("ImageReference")] CopyImageLink,
    [Carries("DropdownReference")] CopyDropdownLink,
    [Carries("ScrollerReference")] CopyScrollerLink,
}
