/*
 * Turns a decision made by the parent into a button or a note. A click dispatches
 * `startOnShiftChatAsync` with the user ids, and the progress and error of that start come back
 * through the store. Other kinds of decision, such as 'none', show neither button nor note, but an
 * error still appears.
 */
import { Alert, Button } from '@mantine/core';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { OnShiftDecision } from './onShiftDecision';
import { messageAllOnShiftLabel, messageOnShiftPersonLabel, tooManyOnShiftLabel } from './onShiftLabels';
import { selectOnShiftChatStart } from './onShiftSelectors';
import type { OnShiftSource } from './onShiftSlice';
import { startOnShiftChatAsync } from './startOnShiftChatAsync';

interface OnShiftGroupActionProps {
  decision: OnShiftDecision;
  /**
   * Goes to both the selector and the thunk, so the two must get the same value.
   */
  source: OnShiftSource;
}

/** A button to message everyone in the list, or a note that they are too many for a group. */
export function OnShiftGroupAction({ decision, source }: OnShiftGroupActionProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The shallow comparison avoids a new render when the selected values are unchanged, even if the
  // object holding them is new.
  const { isStarting, startError } = useSelector(
    (state: RootState) => selectOnShiftChatStart(state, source),
    shallowEqual,
  );
  // Serves one person and a group alike; a single person is passed as a list of one id. It is
  // disabled during a start, so a second click can't begin another chat.
  const button = (text: string, userIds: number[]) => (
    <Button
      fullWidth
      variant="default"
      disabled={isStarting}
      data-testid="on-shift-message-all"
      onClick={() => dispatch(startOnShiftChatAsync(userIds, source))}
    >
      {isStarting ? translator.__('chat_on_shift_starting') : text}
    </Button>
  );
  return (
    <>
      {startError && (
        <Alert color="red" p="sm" role="alert">
          <span dir="auto">{startError}</span>
        </Alert>
      )}
      {decision.kind === 'too_many' && <p>{tooManyOnShiftLabel(decision.count)}</p>}
      {decision.kind === 'dm' && button(messageOnShiftPersonLabel(decision.name), [decision.userId])}
      {decision.kind === 'group' && button(messageAllOnShiftLabel(decision.count), decision.userIds)}
    </>
  );
}
