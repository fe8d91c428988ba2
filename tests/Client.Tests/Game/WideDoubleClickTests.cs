/*
 * Runs what DoubleClickWalk defines with IsWide switched on before each test.
 */
namespace Kesh.Client.Tests.Game;

public sealed class WideDoubleClickTests : DoubleClickWalk
{
    public WideDoubleClickTests() => IsWide = true;
}
