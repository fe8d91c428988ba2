/*
 * Names the phases that AppContext publishes.
 */
namespace Kesh.Client.Foundation;

/// <summary>
/// During Loading, UnwatchedGame advances its clock by zero.
/// </summary>
public enum AppPhase { Unknown = 0, Loading = 1, Base = 2, Battle = 3 }
