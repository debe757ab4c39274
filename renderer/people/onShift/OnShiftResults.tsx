/*
 * Shows the answer of an on-shift lookup: a title, the people or a note that there are none, and a
 * link to the location's room if the answer has one. `People` lists the rows and works out whether
 * the whole group can be messaged. Buttons in the rows and the group button start chats through
 * the same thunk with the source 'finder', so they share one progress state.
 */
import { Button } from '@mantine/core';
import { Send, ShieldAlert } from 'lucide-react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './OnShift.module.css';
import { OnShiftGroupAction } from './OnShiftGroupAction';
import { OnShiftPersonRow } from './OnShiftPersonRow';
import { type OnShiftDecision, onShiftDecision } from './onShiftDecision';
import { openOnShiftRoomInstead } from './onShiftFinder';
import {
  messageOnShiftPersonLabel,
  nobodyOnShiftLabel,
  onShiftResultsTitle,
  showingOnShiftLabel,
} from './onShiftLabels';
import { selectOnShiftChatStart, selectOnShiftRights } from './onShiftSelectors';
import type { OnShiftFound } from './onShiftSlice';
import { startOnShiftChatAsync } from './startOnShiftChatAsync';

/**
 * Limits the rendered rows only; the decision about the group still gets the complete result.
 */
const MOST_SHOWN = 50;

/**
 * One person has a text of their own, because the other template contains a count.
 */
function barredLabel(count: number): string {
  return count === 1 ? translator.__('chat_on_shift_barred_one') : fillTemplate('chat_on_shift_barred_many', { count });
}

/**
 * Rendered only when `people` has at least one entry.
 */
function People({ found }: { found: OnShiftFound }) {
  const dispatch = useDispatch<AppDispatch>();
  // The rights decide two things: whether rows get a message button, which the user's own row
  // never has, and what `onShiftDecision` returns.
  const rights = useSelector(selectOnShiftRights, shallowEqual);
  // One flag for the whole dialog, so starting a chat from one row disables the buttons in the
  // other rows too.
  const isStarting = useSelector((state: RootState) => selectOnShiftChatStart(state, 'finder').isStarting);
  const { people, totalCount, barredCount, groupTooLarge } = found;
  // If 70 people are found, 50 rows appear, followed by a line that gives both numbers.
  const shown = people.slice(0, MOST_SHOWN);
  // When the result is already marked as too large, that settles the matter and the total is
  // shown. Otherwise the result and the user's rights are merged into one argument, where a right
  // would replace a field of the same name.
  const decision: OnShiftDecision = groupTooLarge
    ? { kind: 'too_many', count: totalCount }
    : onShiftDecision({ ...found, ...rights });
  return (
    <>
      {barredCount > 0 && (
        <p className={styles.barred}>
          <Icon icon={ShieldAlert} size={16} />
          {barredLabel(barredCount)}
        </p>
      )}
      <ul className={styles.people}>
        {shown.map((person) => (
          <OnShiftPersonRow
            key={person.id}
            person={person}
            action={
              rights.dmsAllowed &&
              person.id !== rights.meId && (
                <Button
                  variant="default"
                  size="compact-sm"
                  leftSection={<Icon icon={Send} size={14} />}
                  aria-label={messageOnShiftPersonLabel(person.name)}
                  disabled={isStarting}
                  onClick={() => dispatch(startOnShiftChatAsync([person.id], 'finder'))}
                >
                  {translator.__('chat_on_shift_message')}
                </Button>
              )
            }
          />
        ))}
      </ul>
      {totalCount > shown.length && <p>{showingOnShiftLabel(shown.length, totalCount)}</p>}
      {/* With only one person on shift, the button in their row is enough, so there is no button to message the group. */}
      <OnShiftGroupAction decision={decision.kind === 'dm' ? { kind: 'none' } : decision} source="finder" />
    </>
  );
}

/**
 * Expects a finished result; `OnShiftFinderModal` renders it only when `lookup.found` is set.
 */
export function OnShiftResults({ found }: { found: OnShiftFound }) {
  const dispatch = useDispatch<AppDispatch>();
  // `barredCount` goes into the note for an empty list, because `People`, which otherwise shows
  // that count, isn't rendered then.
  const { role, location, people, barredCount, room } = found;
  return (
    <section className={styles.results} data-testid="on-shift-results">
      <h3 dir="auto">{onShiftResultsTitle(role, location.name)}</h3>
      {people.length > 0 ? <People found={found} /> : <p>{nobodyOnShiftLabel(role, location.name, barredCount)}</p>}
      {room && (
        <button type="button" className={controls.link} onClick={() => dispatch(openOnShiftRoomInstead(room.id))}>
          {fillTemplate('chat_on_shift_post_instead', { name: room.name })}
        </button>
      )}
    </section>
  );
}
