import { type KeyboardEvent, type MouseEvent, useMemo, useRef, useState } from 'react';
import { isWithin } from '../../../common/isWithin';
import { useRovingRows } from '../../foundation/controls/useRovingRows';
import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';
import { focusRowKey, requestRowKey, rowKeysOf } from '../rules/rowKeys';
import { SNOOZE_HOURS } from '../rules/todayPresets';
import type { TodayPanelProps } from './TodayPanel';

const FIELDS = 'input, textarea, select, [contenteditable="true"]';
/**
 * Milliseconds. A letter that follows a different one this quickly is part of a word, not a command. For example, the D
 * key has no effect while another decision is being sent. If the user already types the reason, the letter A must not
 * approve the request. But pressing A several times approves several requests.
 */
const TYPING_MS = 600;

interface TodayKeysOptions extends Pick<TodayPanelProps, 'state' | 'online' | 'busy' | 'snooze'> {
  decideOrAsk: (request: DecisionRequest, verdict: Verdict) => void;
}

/** Keyboard control for the rows: arrow keys move between them, A approves, D declines, S snoozes. */
export function useTodayKeys({ state, online, busy, snooze, decideOrAsk }: TodayKeysOptions) {
  const [isHintShown, setHintShown] = useState(false);
  const toggleHint = () => setHintShown((isShown) => !isShown);
  const { focus, attention, review } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only these three parts of Today contain rows
  const rowKeys = useMemo(() => rowKeysOf(state), [focus.data, attention.data, review.data]);
  const { tabIndexFor, listProps } = useRovingRows({ keys: rowKeys, startsAtTop: true, stopsBetween: true });
  const typed = useRef({ letter: '', at: 0 });
  /**
   * True after a click on a button, until the user presses a key that moves the focus. The next row has the focus after
   * a click on "Decline". If the user now types a reason, the letter A must not approve that row's request.
   */
  const hasClicked = useRef(false);

  function act(rowKey: string, letter: string): void {
    const request = attention.data?.waiting_on_you?.to_decide.items.find((row) => requestRowKey(row) === rowKey);
    const item = focus.data?.items.find((row) => focusRowKey(row) === rowKey);
    if (letter === 'a' && request?.can_approve) decideOrAsk(request, 'approve');
    if (letter === 'd' && request?.can_decline) decideOrAsk(request, 'reject');
    if (letter === 's' && item?.can_snooze) snooze(item, SNOOZE_HOURS);
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    listProps.onKeyDown(event);
    if (event.defaultPrevented || event.key === 'Tab') hasClicked.current = false;
    const target = event.target as HTMLElement;
    const isOther = event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey || target.matches(FIELDS);
    // A held key sends one event after another. Without this check, it would approve or decline the next request too.
    if (isOther || event.repeat) return;
    if (event.key === '?') toggleHint();
    const rowKey = target.getAttribute('data-roving-row');
    const letter = event.key.toLowerCase();
    const isTyping = letter !== typed.current.letter && isWithin(TYPING_MS, typed.current.at);
    if (letter.length === 1) typed.current = { letter, at: Date.now() };
    if (rowKey && online && !busy && !isTyping && !hasClicked.current) act(rowKey, letter);
  }

  function onClick({ target, detail }: MouseEvent<HTMLElement>): void {
    // A button that is pressed with the keyboard sends a click with `detail` 0.
    hasClicked.current = detail > 0 && (target as Element).closest('button') !== null;
  }

  return { rowKeys, isHintShown, toggleHint, tabIndexFor, listProps: { ...listProps, onKeyDown, onClick } };
}
