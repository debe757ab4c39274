import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { authActionTypes } from '../foundation/authActionTypes';
import { navigationActionTypes } from '../foundation/navigationActionTypes';
import { emptySection, type SectionRecord } from '../home/emptySection';
import type { CalendarConfig, CalendarRangeAnswer, CalendarViewName } from './calendarSchemas';
import type { ProposedEvent } from './event/eventDraft';

/** Number of date ranges whose events are kept, besides the one that was loaded last. */
const OTHER_RANGES = 47;
/**
 * Translation key of the error message. It is translated only when it is shown, because the user may change the
 * language.
 */
const SOURCE_FAILED = 'calendar_source_failed';

/** A request to open something in the calendar, for example an event from a link. */
export type CalendarIntent =
  { eventId: string; occurrenceId: string | null } | { panel: 'invites' } | { newEvent: ProposedEvent };

export interface CalendarState {
  /** Identifies the user to whom this state belongs. */
  account: string;
  intent: CalendarIntent | null;
  config: SectionRecord<CalendarConfig>;
  /** Keyed by `calendarRangeKey`. */
  ranges: Record<string, SectionRecord<CalendarRangeAnswer>>;
  /** The selected date, which determines the visible days. Empty means today. */
  anchor: string;
  view: CalendarViewName;
  /** IDs of the visible calendars. Null means all. */
  filters: string[] | null;
}

/** Identifies the events of a calendar between two dates. `to` is the first day after the range. */
export const calendarRangeKey = (source: string, from: string, to: string): string => [source, from, to].join('|');

const sourceOf = (rangeKey: string): string => rangeKey.split('|').slice(0, -2).join('|');

const initialState = (account = ''): CalendarState => ({
  account,
  intent: null,
  config: emptySection(),
  ranges: {},
  anchor: '',
  view: 'week',
  filters: null,
});

interface Owned {
  account: string;
}
interface Reading extends Owned {
  /** Identifies what is being loaded: "config", or a key from `calendarRangeKey`. */
  key: string;
  request: string;
}

type Stamped<Payload> = PayloadAction<Payload, string, { now: number }>;
const stamped = <Payload>(payload: Payload) => ({ payload, meta: { now: Date.now() } });

/** Replaces the state of another account with an empty one, so that nobody sees another user's calendar. */
const ownState = (state: CalendarState, { account }: Owned): CalendarState =>
  state.account === account ? state : initialState(account);

const recordOf = (state: CalendarState, key: string): SectionRecord<unknown> | undefined =>
  key === 'config' ? state.config : state.ranges[key];

function isAwaited(state: CalendarState, { account, key, request }: Reading): boolean {
  return state.account === account && recordOf(state, key)?.request === request;
}

/** Deletes the date ranges that were loaded longest ago. Ranges that are loading now are kept. */
function deleteOldRanges(ranges: CalendarState['ranges'], stored: string): void {
  const others = Object.entries(ranges).filter(([key, { loading }]) => key !== stored && !loading);
  const oldestFirst = others.sort(([, a], [, b]) => a.updatedAt - b.updatedAt);
  for (const [key] of oldestFirst.slice(0, Math.max(0, others.length - OTHER_RANGES))) delete ranges[key];
}

const slice = createSlice({
  name: 'calendar',
  initialState: () => initialState(),
  reducers: {
    reset: () => initialState(),
    linkOpened: (state, { payload }: PayloadAction<Owned & { eventId: string; occurrenceId: string | null }>) => {
      const { eventId, occurrenceId } = payload;
      return { ...ownState(state, payload), intent: { eventId, occurrenceId } };
    },
    invitationsOpened: (state, { payload }: PayloadAction<Owned>) => ({
      ...ownState(state, payload),
      intent: { panel: 'invites' as const },
    }),
    eventRequested: (state, { payload }: PayloadAction<Owned & { event: ProposedEvent }>) => ({
      ...ownState(state, payload),
      intent: { newEvent: payload.event },
    }),
    linkConsumed: (state) => {
      state.intent = null;
    },
    started: (state, { payload }: PayloadAction<Reading>) => {
      const own = ownState(state, payload);
      if (payload.key !== 'config') own.ranges[payload.key] ??= emptySection();
      Object.assign(recordOf(own, payload.key) ?? {}, { loading: true, error: null, request: payload.request });
      return own;
    },
    configured: {
      prepare: stamped<Owned & { request: string; data: CalendarConfig }>,
      reducer: (state, { payload, meta }: Stamped<Owned & { request: string; data: CalendarConfig }>) => {
        if (!isAwaited(state, { ...payload, key: 'config' })) return;
        const { data } = payload;
        if (!state.config.data) state.view = data.default_view;
        Object.assign(state.config, { data, loading: false, error: null, updatedAt: meta.now });
        const known = new Set(data.sources.map(({ id }) => id));
        state.filters = state.filters?.filter((id) => known.has(id)) ?? null;
        for (const key of Object.keys(state.ranges)) if (!known.has(sourceOf(key))) delete state.ranges[key];
      },
    },
    received: {
      prepare: stamped<Reading & { data: CalendarRangeAnswer }>,
      reducer: (state, { payload, meta }: Stamped<Reading & { data: CalendarRangeAnswer }>) => {
        const range = state.ranges[payload.key];
        if (!range || !isAwaited(state, payload)) return;
        range.loading = false;
        if (payload.data.status === 'error') {
          range.error = SOURCE_FAILED;
          return;
        }
        Object.assign(range, { data: payload.data, error: null, updatedAt: meta.now });
        deleteOldRanges(state.ranges, payload.key);
      },
    },
    failed: (state, { payload }: PayloadAction<Reading & { error: string; forbidden: boolean }>) => {
      const record = recordOf(state, payload.key);
      if (!record || !isAwaited(state, payload)) return;
      record.loading = false;
      record.error = payload.error;
      if (!payload.forbidden) return;
      record.data = null;
      if (payload.key === 'config') state.ranges = {};
    },
    /**
     * Called after an event was changed, or when the user refreshes the calendar. All loaded events then count as
     * outdated, and responses to earlier requests are ignored.
     */
    eventsChanged: ({ ranges }) => {
      for (const [key, range] of Object.entries(ranges)) {
        if (range.data) Object.assign(range, { updatedAt: 0, loading: false, request: '' });
        else delete ranges[key];
      }
    },
    viewChanged: (state, { payload }: PayloadAction<CalendarViewName>) => {
      state.view = payload;
    },
    anchorChanged: (state, { payload }: PayloadAction<string>) => {
      state.anchor = payload;
    },
    filtersChanged: (state, { payload }: PayloadAction<string[]>) => {
      state.filters = payload;
    },
  },
  extraReducers: (builder) => {
    for (const type of [navigationActionTypes.RESET_STATES, authActionTypes.LOGOUT, authActionTypes.LOGOUT_AND_CLEAR]) {
      builder.addCase(type, () => initialState());
    }
  },
});

/** An empty calendar. It is used while the store contains another user's calendar. */
export const noCalendar = initialState();
export const calendarReducer = slice.reducer;
export const calendarActions = slice.actions;
