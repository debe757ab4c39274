import { useSelector, useStore } from 'react-redux';
import type { RootState } from '../foundation/store/store';
import { type DownloadDescription, stopDownload } from './downloadAttachment';
import { viewerDownloadAction } from './viewerDownloadAction';

export interface ViewerDownload {
  /** Of the running download; 0 without one. */
  percent: number;
  start: () => void;
  stop: () => void;
}

/** What a viewer's download button does with the file on screen; null where there is none to download. */
export function useViewerDownload(file: DownloadDescription | null): ViewerDownload | null {
  const store = useStore<RootState>();
  const isOffered = useSelector((state: RootState) => viewerDownloadAction(state, file) !== null);
  const percent = useSelector(({ fileDownloads }: RootState) =>
    file?.id == null || file.fileId == null ? 0 : (fileDownloads.byMessage[file.id]?.[file.fileId] ?? 0),
  );
  if (!file || !isOffered) return null;
  return { percent, start: () => viewerDownloadAction(store.getState(), file)?.(), stop: () => stopDownload(file) };
}
