import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { closesSidePanel, navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import type { IdName, OnShiftPerson, Option } from '../../server/chatAdapters/records';
import { countOr } from '../../server/chatAdapters/valueRules';

type Status = 'idle' | 'loading' | 'ready' | 'failed';

/** The members of a room who are on shift. */
export interface OnShiftRoster {
  /** Stays "ready" once the list has loaded, even if a later refresh fails. */
  status: Status;
  isReading: boolean;
  people: OnShiftPerson[];
  totalCount: number;
  /** True when more people are on shift than `people` contains. */
  truncated: boolean;
  error: string | null;
  loadedAt: number | null;
}

interface OnShiftOptions {
  status: Status;
  query: string;
  locations: IdName[];
  truncated: boolean;
  roleOptions: Option[];
  error: string | null;
}

/** The people on shift at a location, and the search that found them. */
export interface OnShiftFound {
  location: IdName;
  /** The name of the role that was searched for. Null for all roles. */
  role: string | null;
  people: OnShiftPerson[];
  totalCount: number;
  truncated: boolean;
  groupTooLarge: boolean;
  /** Number of people on shift whom the user may not message because of company rules. */
  barredCount: number;
  /** The room to which everyone in `people` belongs. */
  room: IdName | null;
}

interface OnShiftLookup {
  status: Status;
  found: OnShiftFound | null;
  error: string | null;
}

export type OnShiftSource = 'panel' | 'finder';

interface OnShiftState {
  byRoom: Record<string, OnShiftRoster>;
  panel: { chatId: string; roomId: number } | null;
  finder: { open: boolean; options: OnShiftOptions; lookup: OnShiftLookup };
  /**
   * State of the request that starts a chat with people on shift. Its error is shown only in the view that `source`
   * names.
   */
  start: { busy: boolean; source: OnShiftSource | null; error: string | null };
}

export const emptyOnShiftRoster: OnShiftRoster = {
  status: 'idle',
  isReading: false,
  people: [],
  totalCount: 0,
  truncated: false,
  error: null,
  loadedAt: null,
};

const closedFinder: OnShiftState['finder'] = {
  open: false,
  options: { status: 'idle', query: '', locations: [], truncated: false, roleOptions: [], error: null },
  lookup: { status: 'idle', found: null, error: null },
};

const noStart: OnShiftState['start'] = { busy: false, source: null, error: null };

const initialState: OnShiftState = { byRoom: {}, panel: null, finder: closedFinder, start: noStart };

function forgetStart(state: OnShiftState, source: OnShiftSource): void {
  if (state.start.source === source) state.start = noStart;
}

function closePanel(state: OnShiftState): void {
  state.panel = null;
  if (!state.start.busy) forgetStart(state, 'panel');
}

interface LoadedRoster extends Pick<OnShiftRoster, 'people' | 'truncated'> {
  roomId: number;
  /** Number of people on shift. This is an unchecked value from the server. */
  totalCount: unknown;
  at: number;
}

const slice = createSlice({
  name: 'onShift',
  initialState,
  reducers: {
    roomLoadStarted({ byRoom }, { payload: roomId }: PayloadAction<number>) {
      const roster = byRoom[roomId] ?? emptyOnShiftRoster;
      const status = roster.status === 'ready' ? 'ready' : 'loading';
      byRoom[roomId] = { ...roster, status, isReading: true, error: null };
    },
    roomLoaded({ byRoom }, { payload }: PayloadAction<LoadedRoster>) {
      const { roomId, people, truncated, at } = payload;
      const totalCount = countOr(payload.totalCount, people.length);
      byRoom[roomId] = {
        status: 'ready',
        isReading: false,
        people,
        totalCount,
        truncated: truncated || totalCount > people.length,
        error: null,
        loadedAt: at,
      };
    },
    roomLoadFailed({ byRoom }, { payload }: PayloadAction<{ roomId: number; error: string | null }>) {
      const roster = byRoom[payload.roomId] ?? emptyOnShiftRoster;
      const status = roster.status === 'ready' ? 'ready' : 'failed';
      byRoom[payload.roomId] = { ...roster, status, isReading: false, error: payload.error };
    },

    panelOpened(state, { payload }: PayloadAction<{ chatId: string; roomId: number }>) {
      state.panel = payload;
      forgetStart(state, 'panel');
    },
    panelClosed: closePanel,

    finderOpened(state) {
      state.finder = { ...closedFinder, open: true };
      forgetStart(state, 'finder');
    },
    finderClosed(state) {
      state.finder.open = false;
      if (!state.start.busy) forgetStart(state, 'finder');
    },
    optionsLoadStarted({ finder }, { payload: query }: PayloadAction<string>) {
      finder.options = { ...finder.options, status: 'loading', query, error: null };
    },
    /**
     * The server may leave out the roles, because they are the same for every search. The known roles are then kept.
     */
    optionsLoaded(
      { finder },
      { payload }: PayloadAction<Pick<OnShiftOptions, 'locations' | 'truncated'> & { roleOptions: Option[] | null }>,
    ) {
      const roleOptions = payload.roleOptions ?? finder.options.roleOptions;
      finder.options = { ...finder.options, ...payload, roleOptions, status: 'ready' };
    },
    optionsLoadFailed({ finder }, { payload: error }: PayloadAction<string | null>) {
      finder.options = { ...finder.options, status: 'failed', error };
    },
    lookupStarted(state) {
      state.finder.lookup = { status: 'loading', found: null, error: null };
      forgetStart(state, 'finder');
    },
    lookupLoaded({ finder }, { payload: found }: PayloadAction<OnShiftFound>) {
      finder.lookup = { status: 'ready', found, error: null };
    },
    lookupFailed({ finder }, { payload: error }: PayloadAction<string | null>) {
      finder.lookup = { status: 'failed', found: null, error };
    },

    startBegan(state, { payload: source }: PayloadAction<OnShiftSource>) {
      state.start = { busy: true, source, error: null };
    },
    startEnded(state, { payload: error }: PayloadAction<string | null>) {
      state.start = error ? { ...state.start, busy: false, error } : noStart;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(navigation.selectChat, (state, { payload: chatId }) => {
        if (state.panel && state.panel.chatId !== chatId) closePanel(state);
      })
      .addMatcher(closesSidePanel('onShift/panelOpened'), closePanel)
      .addMatcher(
        (action: Action): action is PayloadAction<number> => action.type === 'chatViews/roomLeftViews',
        (state, { payload: roomId }) => {
          delete state.byRoom[roomId];
          if (state.panel?.roomId === Number(roomId)) closePanel(state);
        },
      ),
});

export const onShiftReducer = slice.reducer;
export const onShiftActions = slice.actions;
