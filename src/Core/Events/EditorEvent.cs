namespace Kesh.Core.Events;

/// <summary>
/// Orders of the authoring tools.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct)]
public enum EditorEvent
{
    Undefined,
    RestartAndRunCommand, // string: a console command to run after a restart
    GetStorage, // Action<Storage>
    ApplyState, // not used
    AddContainer,
    AddScrollerItem, // ScrollerItemReference
    ValidateReferenceView, // not used
    CopyButtonLink, // ButtonReference
    CopyTextLink, // TextReference
    CopyToggleLink, // ToggleReference
    CopyTextInputLink, // TextInputReference
    CopySliderLink, // SliderReference
    CopyObjectLink, // ObjectReference
    CopyImageLink, // ImageReference
    CopyDropdownLink, // DropdownReference
    CopyScrollerLink, // ScrollerReference
}
