/*
 * Joins the parts of the drawer into one model: `content` holds the state and loads into it,
 * `actions` send changes, and the editor functions here write drafts into the same state. The
 * `saving` ref is shared with the actions and the draft storage, so they all use the save attempt
 * of the draft that is now in the editor. The open event is checked again on a timer and on window
 * focus.
 */
import { useRef } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { useInterval, useOnWindowFocus } from '../../foundation/controls/useInterval';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { CalendarModel } from '../calendarModel';
import type { CalendarPerson, EventDraft, ProposedEvent } from '../event/eventDraft';
import { draftOfDetail, draftOfProposal } from '../event/eventDraftRules';
import { loadCalendarAsync } from '../loadCalendarAsync';
import { closedDrawer, type DrawerState, isUnsaved } from './drawerState';
import { EventSaving } from './EventSaving';
import { useDrawerContent } from './useDrawerContent';
import { useEventActions } from './useEventActions';
import { useSavedEventDraft } from './useSavedEventDraft';

/**
 * A check reloads only an event that has reached the age limit in `refreshEvent`: 30 s after a
 * load, the event is younger than 60 s and no request is sent.
 */
const EVENT_CHECK_MS = 30_000;

export type CalendarDrawerModel = ReturnType<typeof useCalendarDrawer>;

/**
 * Everything that the drawer shows and does. `useDrawerContent` loads events and invitations, `useEventActions` sends
 * changes to the server, and this function contains the editor for events.
 */
export function useCalendarDrawer(active: boolean, model: CalendarModel, reloadRanges: () => void) {
  const { config, zone } = model;
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const isOnline = () => getState().navigation.isOnline;
  const refreshAll = () => {
    void dispatch(loadCalendarAsync());
    reloadRanges();
  };
  const content = useDrawerContent(config, refreshAll);
  const { state, setState, patch, stopLoading } = content;
  const saving = useRef(new EventSaving());
  const actions = useEventActions(content, saving, model, { reloadRanges, refreshAll });
  const isOpen = active && !content.isLost;
  // Checks pause while a change is being sent, because a reload could then bring back the event as
  // it was before the change.
  const isShowingEvent = isOpen && state.mode === 'detail' && state.detail !== null && !actions.busy;
  useInterval(isShowingEvent, EVENT_CHECK_MS, content.refreshEvent);
  useOnWindowFocus(isShowingEvent, content.refreshEvent);
  useSavedEventDraft({ isOpen, drawer: state, setDrawer: setState, saving, busy: actions.busy });

  // Puts a draft into the editor. `untouched` keeps the starting draft for comparison with later
  // edits, and the higher `opening` marks a new event even if its start equals that of the
  // previous one.
  function edit(draft: EventDraft, part: Partial<DrawerState>): void {
    stopLoading();
    // An unfinished save attempt belongs to the previous draft and must not be continued with this
    // one.
    saving.current = new EventSaving();
    setState((current) => ({
      ...current,
      ...closedDrawer,
      draft,
      untouched: draft,
      chosen: [],
      opening: current.opening + 1,
      ...part,
    }));
  }

  // Uses the first visibility that the configuration offers, or `public` if the list is empty.
  function openNewEvent(event: ProposedEvent): void {
    if (!config?.can_create || !isOnline()) return;
    edit(draftOfProposal(event, config.visibility[0] ?? 'public', zone), { mode: 'new', detail: null, back: null });
  }

  function startEventEdit(): void {
    const { detail } = state;
    if (detail?.can_edit && isOnline()) edit(draftOfDetail(detail, zone), { mode: 'edit' });
  }

  function changeDraft(draft: EventDraft): void {
    // Typing may have fixed the error, so its message disappears. It can't fix a conflict with somebody else's change,
    // so that message stays.
    setState((current) => ({ ...current, draft, error: current.conflict ? current.error : null }));
  }

  // Adds or removes a guest, and rebuilds the IDs from `chosen` so that both lists agree. With A
  // and B chosen, picking A leaves B, and picking A again gives B, A.
  function pick(person: CalendarPerson): void {
    setState((current) => {
      const { draft, chosen } = current;
      if (!draft) return current;
      const isChosen = draft.inviteeIds.includes(person.id);
      const others = chosen.filter(({ id }) => id !== person.id);
      const people = isChosen ? others : [...others, person];
      return { ...current, chosen: people, draft: { ...draft, inviteeIds: people.map(({ id }) => id) } };
    });
  }

  const { body, close, forgetListScroll, openCalendarEvent, openPendingInvites } = content;
  return {
    ...state,
    ...actions,
    unsaved: isUnsaved(state),
    show: patch,
    body,
    close,
    forgetListScroll,
    openCalendarEvent,
    openPendingInvites,
    openNewEvent,
    startEventEdit,
    changeDraft,
    pick,
    refreshAll,
  };
}
