import { type Dispatch, type RefObject, type SetStateAction, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { homeAccountKey } from '../../home/homeAccountKey';
import { watchSleep } from '../../server/lostAnswers/watchSleep';
import { withComingTime } from '../event/eventDraftRules';
import { type DrawerState, isUnsaved } from './drawerState';
import { EventSaving } from './EventSaving';
import { type KeptEventDraft, keepEventDraft, readKeptEventDraft } from './keptEventDraft';

interface KeptEditor {
  /** The calendar is shown, and it is known what the person may do there. */
  isOpen: boolean;
  drawer: DrawerState;
  setDrawer: Dispatch<SetStateAction<DrawerState>>;
  saving: RefObject<EventSaving>;
  /** A change is being sent. */
  busy: boolean;
}

type Written = Pick<DrawerState, 'mode' | 'draft'> & Pick<KeptEventDraft, 'attempt' | 'writtenAt'>;

/** The time of a new event may have passed since, unless it was made already: then it stays as it was sent. */
const draftByNow = ({ mode, draft, attempt, writtenAt }: Written) =>
  mode === 'new' && draft && !attempt?.isUnanswered ? withComingTime(draft, writtenAt) : draft;

function drawerAsLeft(kept: KeptEventDraft): Partial<DrawerState> {
  const { attempt, writtenAt, ...drawer } = kept;
  return { ...drawer, draft: draftByNow(kept) };
}

/**
 * An event or a reply that is being written outlives its page: a quit, a crash, the end of a session. It is open again when
 * its writer comes back to the calendar.
 */
export function useKeptEventDraft({ isOpen, drawer, setDrawer, saving, busy }: KeptEditor): void {
  const { getState } = useStore<RootState>();
  const { isRestored, mode, row, detail, opening, draft, untouched, chosen, reply } = drawer;

  // Read before the calendar is opened, so that nothing else can be begun there first.
  const [kept, setKept] = useState<KeptEventDraft | null>();
  useEffect(() => {
    if (!isRestored) void readKeptEventDraft(homeAccountKey(getState())).then(setKept);
  }, [isRestored, getState]);

  useEffect(() => {
    if (!isOpen || isRestored || kept === undefined) return;
    saving.current = new EventSaving(kept?.attempt);
    setDrawer((current) => ({ ...current, ...(kept && drawerAsLeft(kept)), isRestored: true }));
    setKept(undefined);
  }, [isOpen, isRestored, kept, saving, setDrawer]);

  /** When the event was given its time: the rest may be written after that has come. */
  const writtenAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another event may begin at the same time
  useEffect(() => {
    writtenAt.current = Date.now();
  }, [opening, draft?.start]);

  const onWake = useEffectEvent(() => {
    const next = draftByNow({ mode, draft, attempt: saving.current.unsettled, writtenAt: writtenAt.current });
    // Nobody is asked about a change that is none of theirs.
    setDrawer((current) => ({ ...current, draft: next, ...(!isUnsaved(current) && { untouched: next }) }));
  });
  const isNew = mode === 'new';
  useEffect(() => (isNew ? watchSleep(() => onWake()).end : undefined), [isNew]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `busy` tells that something was sent, or answered
  useEffect(() => {
    if (!isRestored) return;
    const isWritten =
      (mode === 'new' || mode === 'edit' || mode === 'detail') && isUnsaved({ draft, untouched, reply });
    const written = isWritten
      ? {
          ...{ mode, row, detail, draft, untouched, reply, chosen },
          attempt: saving.current.unsettled,
          writtenAt: writtenAt.current,
        }
      : null;
    keepEventDraft(homeAccountKey(getState()), written);
  }, [isRestored, mode, row, detail, draft, untouched, reply, chosen, busy]);
}
