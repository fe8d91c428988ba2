namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Context of a window in which the player must decide something before their adventure run continues.
/// </summary>
public interface IQuestionContext
{
    /// <summary>Takes the first choice, because the window can't be shown.</summary>
    void Decide();
}
