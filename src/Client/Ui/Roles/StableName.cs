namespace Kesh.Client.Ui.Roles;

/// <summary>
/// Gives members of <see cref="ScreenType"/> and of the role enumerations their values, so that they stay the same
/// wherever a member stands. Early members are numbered, and a few have values of their own.
/// </summary>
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
