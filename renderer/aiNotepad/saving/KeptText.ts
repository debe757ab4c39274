/**
 * HOW NO WORD OF A NOTE IS LOST
 *
 * 1. What is typed is written down on this device within half a second, as a change from one text to another, for its
 *    writer alone (`keepDrafts`). There it outlives a crash, a sign-out and a server that can't be reached.
 * 2. A change is sent when typing stops. Each sending first reads what the server has, lays the change over it, and writes
 *    the result (`settleNoteTexts`): what somebody else has written meanwhile stays. One pass runs at a time, in the order
 *    of typing (`outbox/drain`).
 * 3. A change is struck off only when the server was seen to have it still, some seconds after it took it. So an answer
 *    that never came, or a colleague who wrote at the same moment, costs nothing: the next pass finds the change missing and
 *    lays it in again. Where it is there already, laying it in changes nothing.
 * 4. What was written offline while somebody else changed the note becomes a note of its own that says so, and so does what
 *    the server refuses to take into its note (`outbox/moveTextsApart`).
 * 5. Each window sends what was typed in it. When it ends, the main window takes over (`outbox/windows`).
 * 6. What has been written up of a meeting is read, joined, sent, and looked for once more, too (`saveOutline`). Whether anybody
 *    else has written in it shows by what the server has had of late (`outline/knownOutlines`).
 */
export interface KeptText {
  /** The text that this one has grown from. */
  base: string;
  html: string;
  /** The last of it was typed while no server could be reached. */
  offline: boolean;
  /** The server has taken it. Whether it still stands there is yet to be seen. */
  sent: boolean;
  /** The text has been on its way: until an answer comes nobody knows whether the server has taken it. */
  isTried?: boolean;
  /** The text has a note of its own, since the one it was written in couldn't take it. */
  isApart?: boolean;
}
