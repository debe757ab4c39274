import { type Dispatch, type RefObject, type SetStateAction, useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { homeAccountKey } from '../../home/homeAccountKey';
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

/**
 * An event or a reply that is being written outlives its page: a quit, a crash, the end of a session. It is open again when
 * its writer comes back to the calendar.
 */
export function useKeptEventDraft({ isOpen, drawer, setDrawer, saving, busy }: KeptEditor): void {
  const { getState } = useStore<RootState>();
  const { isRestored, mode, row, detail, draft, untouched, chosen, reply } = drawer;

  // Read before the calendar is opened, so that nothing else can be begun there first.
  const [kept, setKept] = useState<KeptEventDraft | null>();
  useEffect(() => {
    if (!isRestored) void readKeptEventDraft(homeAccountKey(getState())).then(setKept);
  }, [isRestored, getState]);

  useEffect(() => {
    if (!isOpen || isRestored || kept === undefined) return;
    const { attempt = null, ...editor } = kept ?? {};
    saving.current = new EventSaving(attempt);
    setDrawer((current) => ({ ...current, ...editor, isRestored: true }));
    setKept(undefined);
  }, [isOpen, isRestored, kept, saving, setDrawer]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `busy` tells that something was sent, or answered
  useEffect(() => {
    if (!isRestored) return;
    const isWritten =
      (mode === 'new' || mode === 'edit' || mode === 'detail') && isUnsaved({ draft, untouched, reply });
    const written = isWritten
      ? { mode, row, detail, draft, untouched, reply, chosen, attempt: saving.current.unsettled }
      : null;
    keepEventDraft(homeAccountKey(getState()), written);
  }, [isRestored, mode, row, detail, draft, untouched, reply, chosen, busy]);
}
