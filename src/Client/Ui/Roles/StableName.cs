namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Calculates the values of new members of <c>ScreenType</c> and the role enumerations. A value depends only on the
/// name, so it stays the same if the member moves.
/// </summary>
/// <remarks>
/// The rule doesn't apply to the first members of each enumeration, which are numbered, nor to a few others.
/// </remarks>
public static class StableName
{
    public static int Hash(string name)
    {
        unchecked
        {
            uint even = 5381, odd = 5381;
            for (var i = 0; i < name.Length; i++)
            {
                ref var half = ref i % 2 == 0 ? ref even : ref odd;
                half = (half * 33) ^ name[i];
            }

            return (int)(even + (odd * 1566083941));
        }
    }
}
