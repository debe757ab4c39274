import type { RootState } from '../../foundation/store/store';

/** Keyed by file: percent downloaded. Undefined when no file of the message is being downloaded. */
export const selectMessageDownloads = (state: RootState, messageId: string | number | null | undefined) =>
  messageId == null ? undefined : state.fileDownloads.byMessage[messageId];
