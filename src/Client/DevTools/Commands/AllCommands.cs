/*
 * Fills the console by calling the registration methods of the command classes in a fixed order.
 */
namespace Kesh.Client.DevTools.Commands;

/// <summary>Registers the commands. Within a section, the in-game console lists them in this order.</summary>
internal static class AllCommands
{
    public static void Register()
    {
        CardCommands.Register();
        ProgressCommands.Register();
        QuestCommands.Register();
        AccountCommands.Register();
        SelectorCommands.Register();
        ChestCommands.Register();
        LogCommands.Register();
        DumpCommands.Register();
        PhraseCommands.Register();
        RewardCommands.Register();
        FlyOutCommands.Register();
        ScreenCommands.Register();
        MoneyCommands.Register();
        VideoCommands.Register();
        FightCommands.Register();
        BattleSwitchCommands.Register();
        RoomCommands.Register();
        SwitchCommands.Register();
        NotificationCommands.Register();
        CrashCommands.Register();
        TestifyCommands.Register();
        MeasuringCommands.Register();
        // Has to stay at the end: user_wipe and clear_prefs share the Tools section with commands
        // added above, such as fake_socket_port and crash_engine, and an earlier call would list
        // them in between.
        AccountCommands.RegisterLast();
    }
}
