using Kesh.Content.Battle.Talents;

namespace Kesh.Client.Battle.View;

/// <summary>A talent that can be heard, and who casts it.</summary>
public sealed record TalentSoundData(UnitView View, CardTalents Talent);
