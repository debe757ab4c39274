import { Alert, VisuallyHidden } from '@mantine/core';
import { type MouseEvent, type RefObject, useEffect, useRef, useState } from 'react';
import type { NotepadActionItem } from '../../aiNotepad/records/actionItemRecords';
import type { NotepadMeeting } from '../../aiNotepad/records/meetingRecords';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { useDiscardGuard } from '../../foundation/controls/useDiscardGuard';
import { useFocusAfterAction } from '../../foundation/controls/useFocusAfterAction';
import { translator } from '../../foundation/text/translator';
import type { TodayActions, Verdict } from '../actions/todayActions';
import type { DecisionRequest, YouAnswer } from '../homeSchemas';
import type { HomePart, HomeState } from '../homeSlice';
import { readSavedReason, saveReason } from '../rules/savedReasons';
import { NextEventLine } from '../schedule/NextEventLine';
import {
  type ScheduleView,
  selectionKey,
  type TodayReminderEntry,
  type TodaySelection,
  type WeekView,
} from '../todayModel';
import { TodayHeader } from './TodayHeader';
import { type DrawerStep, TodayItemDrawer } from './TodayItemDrawer';
import { TodayMainColumn } from './TodayMainColumn';
import styles from './TodayPanel.module.css';
import { TodaySideColumn } from './TodaySideColumn';
import { useTodayKeys } from './useTodayKeys';

export interface TodayPanelProps extends TodayActions {
  state: HomeState;
  active: boolean;
  online: boolean;
  /** Loads the given part of the Today panel, or all parts. */
  reload: (part?: HomePart) => void;
  /** Opens a link in the app if possible, otherwise in the browser. */
  open: (link: string) => void;
  openBrowser: (link: string) => void;
  selected: TodaySelection | null;
  select: (selection: TodaySelection | null) => void;
  /** Called when rows have taken the places of others. Without `rowKeys`, the next click on any row could be wrong. */
  rowsHaveMoved: (rowKeys?: string[]) => void;
  /** Called when a part of the page has changed its height. */
  pageHasMoved: (page: HTMLElement) => void;
  notice: string | null;
  status: string | null;
  busy: boolean;
  error: string | null;
  schedule: ScheduleView | null;
  now: number;
  notesAvailable: boolean;
  pickUp: NotepadActionItem[];
  yourNotes: NotepadMeeting[];
  reminders: TodayReminderEntry[];
  you: YouAnswer | null;
  week: WeekView | null;
  onCloseWeek: () => void;
}

/** State of the open drawer: the action that the user must confirm, and the reason that they have typed for it. */
function useItemDrawer({ state, active, busy, selected, select, decide }: TodayPanelProps) {
  const [step, setStep] = useState<DrawerStep>(null);
  const [reason, setReason] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(selected !== null && reason !== '', {
    title: translator.__('home_discard_title'),
    message: translator.__('home_discard_message'),
    resetKey: `${state.account} ${active}`,
  });

  const write = (text: string) => {
    setReason(text);
    if (selected && step) saveReason(state.account, selectionKey(selected), text ? { step, reason: text } : null);
  };
  /**
   * Opens the details of a row. Restores a half-typed reason, unless it belongs to another action, for example to
   * declining instead of approving.
   */
  const show = (selection: TodaySelection | null, wanted: DrawerStep = null) => {
    const kept = selection && readSavedReason(state.account, selectionKey(selection));
    const begun = wanted === null || wanted === kept?.step ? kept : null;
    setReason(begun?.reason ?? '');
    setStep(begun?.step ?? wanted);
    select(selection);
  };
  const close = () => {
    if (busy) return;
    requestDiscard(() => {
      write('');
      show(null);
    });
  };
  /**
   * Sends the decision, or first opens the request's details if the user must confirm the decision or give a reason.
   */
  const decideOrAsk = (row: DecisionRequest, verdict: Verdict, isFromDrawer = false) => {
    const isAsked = verdict === 'approve' ? row.approve_question : row.decline_question || row.decline_needs_reason;
    if (isAsked) show({ kind: 'request', row }, verdict);
    else decide(row, verdict, '', isFromDrawer);
  };
  return { drawer: { step, setStep, reason, setReason: write, openRow: show, close, decideOrAsk }, discardDialogProps };
}

/** Calls `rowsHaveMoved` when rows have changed their places. A quick click could then hit the wrong row. */
function useMovedRows(rowKeys: readonly string[], rowsHaveMoved: TodayPanelProps['rowsHaveMoved']): void {
  const before = useRef(rowKeys);
  useEffect(() => {
    const old = before.current;
    before.current = rowKeys;
    // Compares only rows of the same kind. Otherwise, when the first focus items have loaded, a click on "Approve" below
    // would be ignored.
    const hasMoved = (key: string) => {
      const isSameKind = (other: string) => other.split(':')[0] === key.split(':')[0];
      const known = old.filter(isSameKind);
      return known.length > 0 && known.indexOf(key) !== rowKeys.filter(isSameKind).indexOf(key);
    };
    // When a row has disappeared, the keyboard focus may be on any other row, also on one that hasn't moved.
    rowsHaveMoved(rowKeys.length < old.length ? undefined : rowKeys.filter(hasMoved));
  }, [rowKeys, rowsHaveMoved]);
}

/** When the drawer closes and its row has disappeared, the next row gets the keyboard focus. */
function useFocusAfterDrawer(selected: TodaySelection | null, isOpen: boolean, rowKeys: readonly string[]) {
  const list = useRef<HTMLDivElement>(null);
  const place = useRef(-1);
  useEffect(() => {
    const selectedPlace = selected ? rowKeys.indexOf(selectionKey(selected)) : -1;
    if (selectedPlace >= 0) place.current = selectedPlace;
    if (isOpen || place.current < 0) return;
    const rows = [...(list.current?.querySelectorAll<HTMLElement>('[data-roving-row]') ?? [])];
    const row = rows[place.current] ?? rows.at(-1);
    place.current = -1;
    const { activeElement } = document;
    if (activeElement === document.body || activeElement?.closest('[role="dialog"]')) row?.focus();
  }, [selected, isOpen, rowKeys]);
  return list;
}

/**
 * Keeps the page as long as it is when a click removes a row. If the user has scrolled to the end, the rows above would
 * otherwise move down, and a second click on "Approve" would approve another request. The page becomes shorter when the
 * user scrolls, or the pointer leaves it.
 */
function useSteadyLength(page: RefObject<HTMLElement | null>) {
  const setMinHeight = (height: string) => {
    if (page.current) page.current.style.minHeight = height;
  };
  const release = () => setMinHeight('');
  return {
    onClickCapture: ({ currentTarget: { scrollTop, clientHeight } }: MouseEvent) => {
      if (scrollTop > 0) setMinHeight(`${scrollTop + clientHeight}px`);
    },
    onScroll: release,
    onMouseLeave: release,
  };
}

function OfflineLine({ state }: Pick<TodayPanelProps, 'state'>) {
  const isKnown = Boolean(state.attention.data?.waiting_on_you || state.focus.data);
  return (
    <p className={styles.offline} role="status">
      {translator.__(isKnown ? 'home_offline_stale' : 'home_offline_empty')}
    </p>
  );
}

export function TodayPanel(props: TodayPanelProps) {
  const { state, active, online, selected, notice, schedule, now, open, openBrowser } = props;
  const { drawer, discardDialogProps } = useItemDrawer(props);
  const keys = useTodayKeys({ ...props, decideOrAsk: drawer.decideOrAsk });
  useMovedRows(keys.rowKeys, props.rowsHaveMoved);
  const list = useFocusAfterDrawer(selected, selected !== null || notice !== null, keys.rowKeys);
  const side = useRef<HTMLDivElement>(null);
  const page = useRef<HTMLDivElement>(null);
  const steadyLength = useSteadyLength(page);
  const { pageHasMoved } = props;
  const hasSide = schedule !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: observes the side column when it appears
  useEffect(() => {
    const observer = new ResizeObserver(() => page.current && pageHasMoved(page.current));
    for (const { current } of [page, list, side]) if (current) observer.observe(current);
    return () => observer.disconnect();
  }, [pageHasMoved, hasSide]);
  const sideFocus = useFocusAfterAction(side, side);
  const eventActions = { onOpen: open, onJoin: openBrowser, onAnswer: props.answer, onNotes: props.takeNotes };
  return (
    <section className={styles.panel} aria-label={translator.__('home_title')} {...steadyLength}>
      <div ref={page} className={styles.page}>
        {props.error && !selected && (
          <div className={styles.error}>
            <Alert
              color="red"
              role="alert"
              withCloseButton
              closeButtonLabel={translator.__('close_word')}
              onClose={() => props.select(null)}
            >
              {props.error}
            </Alert>
          </div>
        )}
        <TodayHeader {...props} />
        {!online && <OfflineLine state={state} />}
        <VisuallyHidden role="status">{props.status}</VisuallyHidden>
        {schedule && (
          <div className={styles.narrowOnly}>
            <NextEventLine events={schedule.events} zone={schedule.zone} now={now} actions={eventActions} />
          </div>
        )}
        <div className={schedule ? styles.columns : undefined}>
          <div ref={list} className={styles.column} {...keys.listProps}>
            <TodayMainColumn {...props} {...keys} {...drawer} />
          </div>
          {schedule && (
            <div
              ref={side}
              tabIndex={-1}
              className={`${styles.column} ${props.you || props.week ? '' : styles.steady}`}
              {...sideFocus}
            >
              <TodaySideColumn {...props} schedule={schedule} />
            </div>
          )}
        </div>
      </div>
      <TodayItemDrawer {...props} {...drawer} />
      {active && <DiscardChangesDialog {...discardDialogProps} />}
    </section>
  );
}
