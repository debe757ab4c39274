import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { store } from '../../foundation/store/store';
import { reportUpdateBusy, reportUpdateRecording } from '../../updates/updateActions';
import { useIsLockedWithForm } from './useIsLockedWithForm';

interface Upload {
  isUploading?: boolean;
  phase?: string;
  items?: Array<{ status?: string }>;
}

const uploadsOf = (slice: unknown): Upload[] =>
  typeof slice === 'object' && slice
    ? Object.values(slice).filter((entry) => typeof entry === 'object' && entry !== null)
    : [];

const runningItems = ['queued', 'uploading', 'completing'];
const runningPhases = ['creating', 'uploading', 'finalizing'];

export function selectUploadRunning(state: RootState): boolean {
  const isRunning = ({ isUploading, items }: Upload) =>
    isUploading === true || (items ?? []).some(({ status }) => runningItems.includes(status ?? ''));
  return (
    [state.fileUpload, state.chatMediaUpload].flatMap(uploadsOf).some(isRunning) ||
    uploadsOf(state.recorder?.uploads).some(({ phase }) => runningPhases.includes(phase ?? ''))
  );
}

/** While `goesOn` is true, the host is told not to interrupt the app for an update. */
function useReported(goesOn: boolean, report: typeof reportUpdateBusy): void {
  useEffect(() => {
    if (!goesOn) return undefined;
    store.dispatch(report(true));
    return () => {
      store.dispatch(report(false));
    };
  }, [goesOn, report]);
}

/**
 * Keeps the host from restarting or reloading the app during an upload or the recording of a voice message, or while
 * the screen is locked and a form is partly filled in.
 */
export function BusyGuard() {
  const isUploading = useSelector(selectUploadRunning);
  const isFormLeft = useIsLockedWithForm();
  const isBusy = isUploading || isFormLeft;
  useReported(isBusy, reportUpdateBusy);
  const isRecording = useSelector(({ composer }: RootState) =>
    ['starting', 'recording'].includes(composer.voice.phase),
  );
  useReported(isRecording, reportUpdateRecording);
  return null;
}
