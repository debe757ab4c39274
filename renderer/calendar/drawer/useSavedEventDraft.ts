import { type Dispatch, type RefObject, type SetStateAction, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { homeAccountKey } from '../../home/homeAccountKey';
import { watchSleep } from '../../server/lostResponses/watchSleep';
import { withFutureTime } from '../event/eventDraftRules';
import { type DrawerState, isUnsaved } from './drawerState';
import { EventSaving } from './EventSaving';
import { loadSavedEventDraft, type SavedEventDraft, writeSavedEventDraft } from './savedEventDraft';

interface SavedEventDraftOptions {
  /** True when the calendar is visible and its configuration has been loaded. */
  isOpen: boolean;
  drawer: DrawerState;
  setDrawer: Dispatch<SetStateAction<DrawerState>>;
  saving: RefObject<EventSaving>;
  /** True while a change is being sent. */
  busy: boolean;
}

type Written = Pick<DrawerState, 'mode' | 'draft'> & Pick<SavedEventDraft, 'attempt' | 'writtenAt'>;

/**
 * Moves a new event to a future time if its start has passed since the user entered it. The time stays if the server
 * may already have created the event.
 */
const draftByNow = ({ mode, draft, attempt, writtenAt }: Written) =>
  mode === 'new' && draft && !attempt?.isUnanswered ? withFutureTime(draft, writtenAt) : draft;

function drawerAsLeft(kept: SavedEventDraft): Partial<DrawerState> {
  const { attempt, writtenAt, ...drawer } = kept;
  return { ...drawer, draft: draftByNow(kept) };
}

/**
 * Stores an unsaved event or reply on disk, and restores it when the same user returns to the calendar, even after a
 * crash or a sign-out.
 */
export function useSavedEventDraft({ isOpen, drawer, setDrawer, saving, busy }: SavedEventDraftOptions): void {
  const { getState } = useStore<RootState>();
  const { isRestored, mode, row, detail, opening, draft, untouched, chosen, reply } = drawer;

  // The stored draft is read before the calendar opens. Otherwise, it could replace an event that the user has begun in
  // the meantime.
  const [kept, setKept] = useState<SavedEventDraft | null>();
  useEffect(() => {
    if (!isRestored) void loadSavedEventDraft(homeAccountKey(getState())).then(setKept);
  }, [isRestored, getState]);

  useEffect(() => {
    if (!isOpen || isRestored || kept === undefined) return;
    saving.current = new EventSaving(kept?.attempt);
    setDrawer((current) => ({ ...current, ...(kept && drawerAsLeft(kept)), isRestored: true }));
    setKept(undefined);
  }, [isOpen, isRestored, kept, saving, setDrawer]);

  /**
   * Time at which the event was opened or its start was changed. A start that was already in the past at that time is
   * intended, so it is not moved to the future.
   */
  const writtenAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: must also run when another event with the same start is opened
  useEffect(() => {
    writtenAt.current = Date.now();
  }, [opening, draft?.start]);

  const onWake = useEffectEvent(() => {
    const next = draftByNow({ mode, draft, attempt: saving.current.unsettled, writtenAt: writtenAt.current });
    // The start of a new event may have passed while the computer was asleep, and is then moved to the future. This
    // must not count as an unsaved change.
    setDrawer((current) => ({ ...current, draft: next, ...(!isUnsaved(current) && { untouched: next }) }));
  });
  const isNew = mode === 'new';
  useEffect(() => (isNew ? watchSleep(() => onWake()).end : undefined), [isNew]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: stores the draft again when a request is sent or answered
  useEffect(() => {
    if (!isRestored) return;
    const isWritten =
      (mode === 'new' || mode === 'edit' || mode === 'detail') && isUnsaved({ draft, untouched, reply });
    const written = isWritten
      ? {
          mode,
          row,
          detail,
          draft,
          untouched,
          reply,
          chosen,
          attempt: saving.current.unsettled,
          writtenAt: writtenAt.current,
        }
      : null;
    writeSavedEventDraft(homeAccountKey(getState()), written);
  }, [isRestored, mode, row, detail, draft, untouched, reply, chosen, busy]);
}
