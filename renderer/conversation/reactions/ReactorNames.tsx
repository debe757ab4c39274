/*
 * Lists the first five people who gave a reaction and asks for the names that the store doesn't
 * have yet. The names appear by themselves once they are loaded, because the selector reads them
 * from the store.
 */
import { useEffect } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { lookUpReactorsAsync } from './lookUpReactorsAsync';
import styles from './reactions.module.css';

/**
 * With 8 people, five names and "+3" are shown. The people behind that number are not looked up.
 */
const MOST_NAMES = 5;

/** The names of a few people who have reacted, and the number of all others. Shown in a tooltip. */
export function ReactorNames({ userIds }: { userIds: readonly number[] }) {
  const dispatch = useDispatch<AppDispatch>();
  const shown = userIds.slice(0, MOST_NAMES);
  const names = useSelector(
    ({ peopleData, userIdAndName: { userIdName } }: RootState) =>
      shown.map((id) => userIdName[id] || peopleData.peopleById.get(id)?.name),
    shallowEqual,
  );
  // The array is new in each render, so the effect depends on this string instead. An empty list
  // gives "", which becomes the ID 0 and is filtered out by lookUpReactorsAsync.
  const ids = shown.join();
  useEffect(() => {
    void dispatch(lookUpReactorsAsync(ids.split(',')));
  }, [dispatch, ids]);

  return (
    <span className={styles.names}>
      {shown.map((id, place) => (
        <span key={id}>{names[place] || translator.__('chat_reactor_unknown')}</span>
      ))}
      {userIds.length > MOST_NAMES && <span>+{userIds.length - MOST_NAMES}</span>}
    </span>
  );
}
