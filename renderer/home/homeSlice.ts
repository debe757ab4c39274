import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { authActionTypes } from '../foundation/authActionTypes';
import { navigationActionTypes } from '../foundation/navigationActionTypes';
import { emptySection, type SectionRecord } from './emptySection';
import type {
  ActionsAnswer,
  AttentionAnswer,
  DecisionCounts,
  FocusAnswer,
  RemindersAnswer,
  ReviewAnswer,
  ScheduleAnswer,
  WeekAnswer,
  YouAnswer,
} from './homeSchemas';

/** The parts of the Today panel. Each has its own request. */
export interface HomeAnswers {
  attention: AttentionAnswer;
  focus: FocusAnswer;
  schedule: ScheduleAnswer;
  /** Events of other calendars that the user has connected. Loaded separately, because they take longer. */
  connected: ScheduleAnswer;
  actions: ActionsAnswer;
  reminders: RemindersAnswer;
  you: YouAnswer;
  review: ReviewAnswer;
  week: WeekAnswer;
}
export type HomePart = keyof HomeAnswers;

export type HomeState = {
  /** The user to whom the data belongs, see `homeAccountKey`. */
  account: string;
} & { [Part in HomePart]: SectionRecord<HomeAnswers[Part]> };

export const initialHomeState = (account = ''): HomeState => ({
  account,
  attention: emptySection(),
  focus: emptySection(),
  schedule: emptySection(),
  connected: emptySection(),
  actions: emptySection(),
  reminders: emptySection(),
  you: emptySection(),
  review: emptySection(),
  week: emptySection(),
});

interface Reading {
  account: string;
  part: HomePart;
  request: string;
}

type Id = string | number;

/** Returns the part of the panel to which a response belongs. Null when the response is outdated. */
function awaited(state: HomeState, { account, part, request }: Reading): SectionRecord<unknown> | null {
  return state.account === account && state[part].request === request ? state[part] : null;
}

/**
 * Called after the user has handled a row. The response to a running request is then ignored, because it may still
 * contain the row.
 */
function dropReading(section: SectionRecord<unknown>): void {
  section.loading = false;
  section.request = '';
}

const withoutOne = <Item>(items: Item[], isGone: (item: Item) => boolean): Item[] =>
  items.filter((item) => !isGone(item));

const slice = createSlice({
  name: 'home',
  initialState: () => initialHomeState(),
  reducers: {
    reset: () => initialHomeState(),
    started: (state, { payload }: PayloadAction<Reading>) => {
      const own = state.account === payload.account ? state : initialHomeState(payload.account);
      Object.assign(own[payload.part], { loading: true, error: null, request: payload.request });
      return own;
    },
    received: (state, { payload }: PayloadAction<Reading & { data: HomeAnswers[HomePart]; now: number }>) => {
      const section = awaited(state, payload);
      if (!section) return;
      const updatedAt = section.outdated ? 0 : payload.now;
      Object.assign(section, { ...emptySection(), request: payload.request, data: payload.data, updatedAt });
    },
    failed: (state, { payload }: PayloadAction<Reading & { error: string; forbidden: boolean }>) => {
      const section = awaited(state, payload);
      if (!section) return;
      section.loading = false;
      section.error = payload.error;
      section.forbidden = payload.forbidden;
      if (payload.forbidden) section.data = null;
    },
    /** Called when a part has changed on the server, so that it must be loaded again. */
    stale: (state, { payload: part }: PayloadAction<HomePart>) => {
      state[part].updatedAt = 0;
      state[part].outdated = state[part].loading;
    },

    /**
     * Removes a request from the list after the user's decision. `counts` are the server's new totals. If they are
     * missing, the old totals are reduced.
     */
    requestDecided: (
      state,
      { payload }: PayloadAction<{ account: string; source: string; id: Id; counts?: DecisionCounts | null }>,
    ) => {
      const waiting = state.attention.data?.waiting_on_you;
      if (state.account !== payload.account || !waiting) return;
      const { to_decide: toDecide } = waiting;
      const left = withoutOne(
        toDecide.items,
        ({ source, id }) => source === payload.source && String(id) === String(payload.id),
      );
      const gone = toDecide.items.length - left.length;
      toDecide.items = left;
      waiting.count = payload.counts?.count ?? Math.max(0, waiting.count - gone);
      toDecide.count = payload.counts?.to_decide_count ?? Math.max(0, toDecide.count - gone);
      dropReading(state.attention);
    },
    focusRowRemoved: (state, { payload }: PayloadAction<{ account: string; id: number }>) => {
      const { data } = state.focus;
      if (state.account !== payload.account || !data) return;
      data.items = withoutOne(data.items, ({ id }) => id === payload.id);
      dropReading(state.focus);
    },
    actionItemDone: (state, { payload }: PayloadAction<{ account: string; id: Id }>) => {
      const { data } = state.actions;
      if (state.account !== payload.account || !data) return;
      data.items = withoutOne(data.items, ({ id }) => String(id) === String(payload.id));
      dropReading(state.actions);
    },
    reviewItemDone: (state, { payload }: PayloadAction<{ account: string; subjectType: string; id: number }>) => {
      const { data } = state.review;
      if (state.account !== payload.account || !data) return;
      const left = withoutOne(
        data.items,
        ({ subject_type: type, id }) => type === payload.subjectType && id === payload.id,
      );
      data.total = Math.max(0, data.total - (data.items.length - left.length));
      data.items = left;
      dropReading(state.review);
    },
    reminderRemoved: (state, { payload }: PayloadAction<{ account: string; id: number }>) => {
      const { data } = state.reminders;
      if (state.account !== payload.account || !data) return;
      data.reminders = withoutOne(data.reminders, ({ id }) => id === payload.id);
      dropReading(state.reminders);
    },
  },
  extraReducers: (builder) => {
    for (const type of [navigationActionTypes.RESET_STATES, authActionTypes.LOGOUT, authActionTypes.LOGOUT_AND_CLEAR]) {
      builder.addCase(type, () => initialHomeState());
    }
  },
});

export const homeReducer = slice.reducer;
export const homeActions = slice.actions;
