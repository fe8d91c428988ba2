namespace Kesh.Core.Events;

/// <summary>
/// Commands of the authoring tools. Only <see cref="RestartAndRunCommand"/> and those that copy a link have
/// subscribers.
/// </summary>
[Channel(Delivery.Direct)]
public enum EditorEvent
{
    Undefined,
    [Carries("string")] RestartAndRunCommand, // a console command to run after a restart
    [Carries("Action<Storage>")] GetStorage,
    ApplyState,
    AddContainer,
    [Carries("ScrollerItemReference")] AddScrollerItem,
    ValidateReferenceView,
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
