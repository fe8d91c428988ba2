/*
 * Runs the inherited double-click walk through the home windows as a concrete test class.
 */
namespace Kesh.Client.Tests.Game;

public sealed class DoubleClickTests : DoubleClickWalk;
