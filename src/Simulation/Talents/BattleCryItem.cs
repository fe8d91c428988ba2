using Kesh.Simulation.Definitions;

namespace Kesh.Simulation.Talents;

/// <summary>A battle cry and the frame in which it is cast.</summary>
internal readonly record struct BattleCryItem(int Frame, TalentDef Talent);
