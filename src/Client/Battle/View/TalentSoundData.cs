using Kesh.Content.Battle.Talents;

namespace Kesh.Client.Battle.View;

/// <summary>A talent that has a sound, and the view of its caster.</summary>
public sealed record TalentSoundData(UnitView View, CardTalents Talent);
