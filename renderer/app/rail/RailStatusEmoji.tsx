/*
 * Loads the user's own status once after the first paint, then repeats this on a timer for as long
 * as the store does not report status events. The emoji is drawn from the same stored status.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { afterFirstPaint } from '../../foundation/afterPaint';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { loadOwnStatus } from '../../people/status/ownStatus';
import { activeCustomStatus, selectOwnStatus } from '../../people/status/statusSelectors';
import { UserStatusEmoji } from '../../people/UserStatusEmoji';
import styles from './AppRail.module.css';

/**
 * Five minutes.
 */
const READ_AGAIN_MS = 300_000;

/**
 * Shows the emoji of the user's own status. Also keeps this status, including "do not disturb", up to date for the rest
 * of the app.
 */
export function RailStatusEmoji() {
  const dispatch = useDispatch<AppDispatch>();
  // Only an explicit false counts as no access, so the status is also loaded while the access is
  // still undecided.
  const hasChat = useSelector((state: RootState) => selectChatAppAccessible(state) !== false);
  const isSignedIn = useSelector((state: RootState) => Boolean(state.auth.sessionId));
  const isTold = useSelector((state: RootState) => state.status.ownStatusEvents);
  const own = useSelector(selectOwnStatus);
  const isWanted = hasChat && isSignedIn;
  useEffect(() => {
    // The return value of `afterFirstPaint` becomes the cleanup of the effect. The effect runs
    // again when the user signs in or gains access to the chats.
    return isWanted ? afterFirstPaint(() => void dispatch(loadOwnStatus())) : undefined;
  }, [dispatch, isWanted]);
  useEffect(() => {
    // Once events are reported, the cleanup stops the timer and no new one starts. If they end,
    // the next load comes after a full interval, not at once.
    if (!isWanted || isTold) return;
    const timer = setInterval(() => void dispatch(loadOwnStatus()), READ_AGAIN_MS);
    return () => clearInterval(timer);
  }, [dispatch, isWanted, isTold]);
  const shown = hasChat ? activeCustomStatus(own) : null;
  return (
    <UserStatusEmoji className={styles.status} testId="rail-status-emoji" emoji={shown?.emoji} text={shown?.text} />
  );
}
