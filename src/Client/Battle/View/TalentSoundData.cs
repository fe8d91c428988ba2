using Kesh.Content.Battle.Talents;

namespace Kesh.Client.Battle.View;

/// <summary>Data of <c>BattleSoundEvent.Talent</c>: a talent that was used, and the view of its caster.</summary>
public sealed record TalentSoundData(UnitView View, CardTalents Talent);
