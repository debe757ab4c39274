import type { AppThunk } from '../../../foundation/store/store';
import type { Id } from '../../../server/endpoints/pathParts';

/** The meeting assistant isn't built yet: nothing can be recorded. The notepad already calls it here. */
export const recordMeetingAsync =
  (_source: string, _options: { notebookId?: Id | null } = {}): AppThunk<Promise<void>> =>
  async () => {};

export const openRecordingNote = (): AppThunk => () => {};
