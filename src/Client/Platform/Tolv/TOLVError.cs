/*
 * Carries an error's code, text and domain; TOLVHelper.ToError fills it from the phone's error
 * object.
 */
namespace Kesh.Client.Platform.Tolv;

public sealed record TOLVError(int Code = 0, string Description = "", string Domain = "games.qo.tolv");
