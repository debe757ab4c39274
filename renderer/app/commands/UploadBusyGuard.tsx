/*
 * Tells the updater that the app is busy for as long as at least one upload runs. The selector
 * reduces three parts of the store to one boolean, and the component, which renders nothing,
 * reports each change of it from an effect.
 */
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { store } from '../../foundation/store/store';
import { reportUpdateBusy } from '../../updates/updateActions';

interface Upload {
  isUploading?: boolean;
  phase?: string;
  items?: Array<{ status?: string }>;
}

/**
 * Entries that aren't objects are dropped, so a slice may hold plain values beside its uploads. A
 * missing slice gives an empty list.
 */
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

/** Keeps the updater from restarting the application in the middle of an upload. */
export function UploadBusyGuard() {
  const isBusy = useSelector(selectUploadRunning);
  // The clean-up runs when the uploads end and also on unmount, so a report of true is followed by
  // one of false.
  useEffect(() => {
    if (!isBusy) return undefined;
    store.dispatch(reportUpdateBusy(true));
    return () => {
      store.dispatch(reportUpdateBusy(false));
    };
  }, [isBusy]);
  return null;
}
