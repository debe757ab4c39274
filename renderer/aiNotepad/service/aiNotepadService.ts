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

/** Requests to the company's notepad, each with the session's token first. They reject with an `AiNotepadApiError`. */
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
  /** The note alone; `createMeeting` of `operations/meetings` also tells whether it will be written up. */
  createMeeting: async (token: Token, options?: meetings.NewMeeting) =>
    (await meetings.createMeeting(token, options)).meeting,
};
