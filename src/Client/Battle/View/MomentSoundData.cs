using Kesh.Engine.Tree;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Data of <c>BattleSoundEvent.Moment</c>: the sound of something that cards show on the field, and where it happens.
/// </summary>
public sealed record MomentSoundData(string Sound, Node Place);
