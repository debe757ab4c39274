import type { RootState } from '../../foundation/store/store';

/** Percent by file, while files of the message are downloading. */
export const selectMessageDownloads = (state: RootState, messageId: string | number | null | undefined) =>
  messageId == null ? undefined : state.fileDownloads.byMessage[messageId];
