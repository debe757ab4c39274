import type { RootState } from '../../foundation/store/store';

/**
 * Returns the progress of the message's downloads in percent, keyed by file ID. Undefined when none of its files is
 * being downloaded.
 */
export const selectMessageDownloads = (state: RootState, messageId: string | number | null | undefined) =>
  messageId == null ? undefined : state.fileDownloads.byMessage[messageId];
