/*
 * Selectors for the progress of file downloads, which are stored by message and then by file.
 */
import type { RootState } from '../../foundation/store/store';

type ByMessage = RootState['fileDownloads']['byMessage'];

/**
 * One shared object, so that the selector returns the same reference each time and causes no
 * needless rendering.
 */
const none: ByMessage = {};

/** Percent by file, while files of the message are downloading. */
export const selectMessageDownloads = (state: RootState, messageId: string | number | null | undefined) =>
  messageId == null ? undefined : state.fileDownloads.byMessage[messageId];

export const selectDownloadsByMessage = (state: RootState): ByMessage => state.fileDownloads?.byMessage ?? none;

export const downloadingFileIds = (downloads: ByMessage[string] | undefined): string[] => Object.keys(downloads ?? {});
