/*
 * Supplies the status line with the user's status and the pausing flag from the store, and maps
 * its buttons to thunks. It also requests the status on mount, and the selectors pass on whatever
 * the store then holds.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import {
  loadOwnStatus,
  openStatusDialog,
  pauseNotificationsAsync,
  resumeNotificationsAsync,
} from '../status/ownStatus';
import { selectOwnStatus, selectPausing } from '../status/statusSelectors';
import { OwnStatusLine } from './OwnStatusLine';

export function OwnStatusLineContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const own = useSelector(selectOwnStatus);
  const pausing = useSelector(selectPausing);
  // `dispatch` keeps its identity, so the request is made on mount and not after each render.
  useEffect(() => {
    void dispatch(loadOwnStatus());
  }, [dispatch]);
  return (
    <OwnStatusLine
      own={own}
      pausing={pausing}
      onSetStatus={() => dispatch(openStatusDialog())}
      onPause={(choice) => void dispatch(pauseNotificationsAsync(choice))}
      onResume={() => void dispatch(resumeNotificationsAsync())}
    />
  );
}
