namespace Kesh.Simulation.Units;

/// <param name="Hp">Full hit points.</param>
/// <param name="Damage">Damage of one hit.</param>
/// <param name="Speed">Speed in field units per second.</param>
/// <param name="AttackSpeed">Attacks per second.</param>
public readonly record struct ParamValues(int Hp, int Damage, float Speed, float AttackSpeed)
{
    public static ParamValues operator +(ParamValues a, ParamValues b) =>
        new(a.Hp + b.Hp, a.Damage + b.Damage, a.Speed + b.Speed, a.AttackSpeed + b.AttackSpeed);
}
