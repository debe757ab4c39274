import { useSelector, useStore } from 'react-redux';
import type { RootState } from '../foundation/store/store';
import { type DownloadDescription, stopDownload } from './downloadAttachment';
import { viewerDownloadAction } from './viewerDownloadAction';

export interface ViewerDownload {
  /** Progress of the running download in percent. 0 when no download is running. */
  percent: number;
  start: () => void;
  stop: () => void;
}

/** Returns the state and actions of a viewer's download button. Null when the file can't be downloaded. */
export function useViewerDownload(file: DownloadDescription | null): ViewerDownload | null {
  const store = useStore<RootState>();
  const isOffered = useSelector((state: RootState) => viewerDownloadAction(state, file) !== null);
  const percent = useSelector(({ fileDownloads }: RootState) =>
    file?.id == null || file.fileId == null ? 0 : (fileDownloads.byMessage[file.id]?.[file.fileId] ?? 0),
  );
  if (!file || !isOffered) return null;
  return { percent, start: () => viewerDownloadAction(store.getState(), file)?.(), stop: () => stopDownload(file) };
}
