/*
 * Serves one fixed page in English and Russian with status 200. Answer takes no input and reads no
 * state; it hands a title and a constant HTML fragment to WebAnswer.Page, which adds the document
 * head, the styling and the heading.
 */
namespace Kesh.Server.Web;

/// <summary>
/// Simple web page about the game, until it has a real one. Covers new versions, help, feedback and other games.
/// </summary>
internal static class GamePage
{
    /// <summary>
    /// The fragment starts at h2 because WebAnswer.Page already shows the title as h1. The ids are
    /// anchors: an address ending in "#support" scrolls to the help section, so renaming an id
    /// breaks links to it. WebAnswer.Page inserts the fragment unescaped, so special characters
    /// need HTML entities.
    /// </summary>
    public static WebAnswer Answer() => WebAnswer.Page(
        "Kesh",
        """
        <p>A game of cooks, crockery and other fighters. This page keeps the place for a bigger one.</p>
        <p>Игра о поварах, посуде и прочих бойцах. Эта страница держит место для настоящей.</p>
        <h2 id="new">New versions · Новые версии</h2>
        <p>You get them where you got the game. Your progress stays.</p>
        <p>Их берут там же, где взяли игру. Ваши успехи сохранятся.</p>
        <h2 id="support">Help · Помощь</h2>
        <p>Something is stuck? Close the game and open it again: the server has kept every step. If that doesn't help, tell whoever
        gave you the game, along with your number from the settings. It says who you are and opens no doors.</p>
        <p>Что-то застряло? Закройте игру и откройте снова: сервер помнит каждый шаг. Не помогло — расскажите тому, кто дал вам игру,
        и назовите свой номер из настроек. Он говорит, кто вы, но дверей не открывает.</p>
        <h2 id="feedback">Your opinion · Ваше мнение</h2>
        <p>There is no letterbox here yet. Until it hangs, whoever gave you the game will gladly hear what you think of it.</p>
        <p>Почтового ящика здесь пока нет. А до тех пор ваше мнение с радостью выслушает тот, кто дал вам игру.</p>
        <h2 id="games">Our other games · Другие наши игры</h2>
        <p>None so far. The first one to come will stand here.</p>
        <p>Пока ни одной. Первая же появится здесь.</p>
        """);
}
