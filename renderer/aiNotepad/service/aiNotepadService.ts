import type { Token } from './notepadRequest';
import * as accounts from './operations/accounts';
import * as actionItems from './operations/actionItems';
import * as aiOutput from './operations/aiOutput';
import * as captures from './operations/captures';
import * as chatAndAudio from './operations/chatAndAudio';
import * as meetings from './operations/meetings';
import * as notebooks from './operations/notebooks';
import * as sections from './operations/sections';
import * as sharing from './operations/sharing';

/**
 * Functions that send requests about notes to the server, and `notepadMeetingLink`, which only returns a URL. The first
 * argument of each request is the session token. Most requests reject with an `AiNotepadApiError`.
 */
export const aiNotepadService = {
  ...meetings,
  ...captures,
  ...aiOutput,
  ...sections,
  ...actionItems,
  ...sharing,
  ...accounts,
  ...chatAndAudio,
  ...notebooks,
  /** Returns only the note. `createMeeting` in `operations/meetings` also returns the `processingReason`. */
  createMeeting: async (token: Token, options?: meetings.NewMeeting) =>
    (await meetings.createMeeting(token, options)).meeting,
};
