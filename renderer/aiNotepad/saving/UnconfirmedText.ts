/**
 * HOW NO WORD OF A NOTE IS LOST
 *
 * 1. Typed text is stored on this device within half a second, as a change from one text to another
 *    (`startSavingNoteDrafts`). There it survives a crash, a sign-out and an outage of the server. Only its author can
 *    see it.
 * 2. A change is sent when the user stops typing. The server's current text is read first, merged with the change, and
 *    then written back (`mergeAndSendNote`). So text that somebody else has written meanwhile stays. Changes are sent
 *    one after the other, in the order in which they were typed (`outbox/drain`).
 * 3. When somebody else saves the open note, and in any case some seconds later, the server's text is read again. If the
 *    change isn't there (`holdsChange`), it never arrived or a colleague has overwritten it, so it is merged and sent
 *    again. After several retries, the app assumes that the colleague has removed it on purpose. Added words are retried
 *    more often, because they would be lost. If the change is still there after some seconds, it is deleted from this
 *    device. If the change only disappears from the server minutes later, for example while this computer is asleep, the
 *    app assumes that it was deleted on purpose, and doesn't send it again.
 * 4. If somebody else has changed the note while the user was offline, the offline text becomes a separate note, and
 *    its title says so. If the user was only offline for seconds, the text is merged as usual. Text that the server
 *    refuses to save in its note also becomes a separate note (`outbox/moveTextToNewNote`).
 * 5. Each window sends what was typed in it. When it closes, the main window takes over (`outbox/windows`).
 * 6. Outlines, which the AI writes, are read, merged, sent and checked in the same way (`saveOutline`). The server's
 *    recent versions show whether anybody else has edited an outline (`outline/knownOutlines`).
 */
export interface UnconfirmedText {
  /**
   * The text before the change. When the server confirms the change, `base` and `html` are replaced by the server's texts
   * before and after it, which also contain changes by others. If the response is lost, this may not happen.
   */
  base: string;
  html: string;
  /**
   * True when the last part of the text was typed offline. If somebody else has changed the note meanwhile, the text
   * becomes a separate note, except after a short outage.
   */
  offline: boolean;
  /** The time at which the device went offline. Missing or null when the text was typed online. */
  offlineSince?: number | null;
  /** True when the server has accepted the text. It stays on this device until a later check finds it on the server. */
  sent: boolean;
  /** True when the app has tried to send the text. Until `sent` is true too, the server may or may not have it. */
  isTried?: boolean;
  /** The server's time at which it has accepted the text. */
  savedAt?: string;
  /** Number of times that the text was sent again because the server no longer had it. */
  restored?: number;
  /** True when the text becomes a separate note, because it couldn't be saved in the original note. */
  isApart?: boolean;
}
