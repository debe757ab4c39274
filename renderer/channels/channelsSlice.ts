import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { navigationSliceActions } from '../navigation/navigationSlice';
import type { ChannelRow, SimilarChannel } from '../server/chatAdapters/records';
import type { ChannelChange } from './channelConfirmKinds';

/** State of a dialog that sends a request. `error` is the message to show if the request has failed. */
interface Sending {
  submitting: boolean;
  error: string | null;
}

/** Set when a link leads to a channel that the user has not joined. A dialog then offers to join it. */
interface LinkJoin extends Sending {
  channel: ChannelRow;
  messageId: number | null;
  threadRootId: number | null;
}

/** A dialog that asks for confirmation before a channel is changed, deleted or left. */
export interface ChannelConfirm extends Sending {
  kind: ChannelChange;
  chatId: string;
  roomId: number;
  name: string;
}

/** A group that is being converted to a private channel. */
export interface GroupConversion extends Sending {
  roomId: number;
  /** People who did not fit into the group. They are added after its conversion to a channel. */
  userIds: number[];
  /** The reason why the group must become a channel, if the server has sent one. */
  reason: string | null;
}

interface ChannelsConfig {
  canCreateChannels: boolean;
  /** True when the user may create channels that always have the same members as a group in the company's directory. */
  canCreateSyncedChannels: boolean;
  groupMemberLimit: number;
  memberImportAvailable: boolean;
  memberCopyAvailable: boolean;
}

/** Progress of loading the user's rooms. */
interface RoomListState {
  /** True while further pages of the room list are being loaded. */
  loading: boolean;
  /** Number of running requests for the first page of the room list. */
  firstPageReads: number;
  firstPageRead: boolean;
  /**
   * The error message if the first page of the room list could not be loaded. Empty when the server has sent no
   * message.
   */
  firstPageError: string | null;
  /** The next page of the room list. Null after the last page, or when the server has not sent the number of pages. */
  nextPage: number | null;
  totalPages: number | null;
}

export type BrowseFilter = 'all' | 'mine' | 'archived';
export type BrowseSort = 'members' | 'activity' | 'name' | 'newest';

export interface BrowseQuery {
  q: string;
  filter: BrowseFilter;
  sort: BrowseSort;
  page: number;
}

export interface BrowseState extends BrowseQuery {
  open: boolean;
  perPage: number;
  status: 'idle' | 'loading' | 'ready' | 'failed';
  rows: ChannelRow[];
  counts: Record<BrowseFilter, number>;
  hasMore: boolean;
  error: string | null;
  /** IDs of the channels that are being joined. */
  joining: number[];
}

type BrowsedPage = Pick<BrowseState, 'rows' | 'counts' | 'page' | 'perPage' | 'hasMore'>;

interface CreateState extends Sending {
  open: boolean;
  /** Existing channels whose names are similar to the one that the user is typing. */
  similar: SimilarChannel[];
  /** The name for which `similar` was loaded. */
  similarFor: string;
}

const idle: Sending = { submitting: false, error: null };

const closedCreate: CreateState = { open: false, ...idle, similar: [], similarFor: '' };

const initialState = {
  config: {
    canCreateChannels: false,
    canCreateSyncedChannels: false,
    groupMemberLimit: 20,
    memberImportAvailable: false,
    memberCopyAvailable: false,
  } as ChannelsConfig,
  roomList: {
    loading: false,
    firstPageReads: 0,
    firstPageRead: false,
    firstPageError: null,
    nextPage: null,
    totalPages: null,
  } as RoomListState,
  browse: {
    open: false,
    q: '',
    filter: 'all',
    sort: 'members',
    page: 1,
    perPage: 30,
    status: 'idle',
    rows: [],
    counts: { all: 0, mine: 0, archived: 0 },
    hasMore: false,
    error: null,
    joining: [],
  } as BrowseState,
  create: closedCreate,
  confirm: null as ChannelConfirm | null,
  convert: null as GroupConversion | null,
  linkJoin: null as LinkJoin | null,
  /**
   * The server's explanation why important messages aren't allowed in channels. Null until the server has rejected one.
   */
  ackRefusal: null as string | null,
};

const started = (dialog: Sending | null) => void (dialog && Object.assign(dialog, { submitting: true, error: null }));
const failed = (dialog: Sending | null, error: string) =>
  void (dialog && Object.assign(dialog, { submitting: false, error }));

const isRoomLeft = (action: Action): action is PayloadAction<number> => action.type === 'chatViews/roomLeftViews';

const slice = createSlice({
  name: 'channels',
  initialState,
  reducers: {
    channelsConfigLoaded({ config }, { payload }: PayloadAction<Partial<ChannelsConfig>>) {
      const { groupMemberLimit, ...flags } = payload;
      for (const [name, value] of Object.entries(flags)) {
        if (name in config && typeof value === 'boolean') Object.assign(config, { [name]: value });
      }
      if (typeof groupMemberLimit === 'number' && groupMemberLimit > 0) config.groupMemberLimit = groupMemberLimit;
    },

    roomListFirstPageStarted({ roomList }) {
      roomList.firstPageReads += 1;
      roomList.firstPageError = null;
    },
    roomListFirstPageFailed({ roomList }, { payload }: PayloadAction<string | null>) {
      roomList.firstPageError = payload ?? '';
    },
    roomListFirstPageSettled({ roomList }, { payload }: PayloadAction<{ read: boolean }>) {
      roomList.firstPageReads = Math.max(roomList.firstPageReads - 1, 0);
      if (payload.read) roomList.firstPageRead = true;
    },
    roomListPaged({ roomList }, { payload }: PayloadAction<{ page: number; totalPages: number | null }>) {
      const { page, totalPages } = payload;
      roomList.totalPages = totalPages;
      roomList.nextPage = totalPages !== null && page < totalPages ? page + 1 : null;
    },
    roomListLoading({ roomList }, { payload }: PayloadAction<boolean>) {
      roomList.loading = payload;
    },

    browseOpened({ browse }) {
      browse.open = true;
      browse.error = null;
    },
    browseClosed({ browse }) {
      browse.open = false;
    },
    browseQueryChanged({ browse }, { payload }: PayloadAction<Partial<BrowseQuery>>) {
      const { q, filter, sort, page } = payload;
      if (q !== undefined) browse.q = q;
      if (filter !== undefined) browse.filter = filter;
      if (sort !== undefined) browse.sort = sort;
      if (page !== undefined) browse.page = page;
    },
    browseLoadStarted({ browse }) {
      browse.status = 'loading';
      browse.error = null;
    },
    browseLoaded({ browse }, { payload }: PayloadAction<BrowsedPage>) {
      Object.assign(browse, payload, { status: 'ready' });
    },
    browseLoadFailed({ browse }, { payload }: PayloadAction<string | null>) {
      browse.status = 'failed';
      browse.error = payload;
    },
    browseErrorCleared({ browse }) {
      browse.error = null;
    },
    /** Updates a channel in the directory, if the visible page contains it. */
    browseRowUpdated({ browse }, { payload }: PayloadAction<Partial<ChannelRow> & Pick<ChannelRow, 'id'>>) {
      const row = browse.rows.find(({ id }) => id === payload.id);
      if (row) Object.assign(row, payload, { raw: { ...row.raw, ...payload.raw } });
    },
    joinStarted({ browse }, { payload: id }: PayloadAction<number>) {
      if (!browse.joining.includes(id)) browse.joining.push(id);
      browse.error = null;
    },
    joinFinished({ browse }, { payload }: PayloadAction<{ id: number; joined: boolean; error?: string }>) {
      const { id, joined, error } = payload;
      browse.joining = browse.joining.filter((each) => each !== id);
      const row = browse.rows.find((each) => each.id === id);
      if (row && joined && !row.joined) {
        row.joined = true;
        if (row.memberCount !== null) row.memberCount++;
        browse.counts.mine++;
      }
      if (error) browse.error = error;
    },

    createOpened(state) {
      state.create = { ...closedCreate, open: true };
    },
    createClosed(state) {
      state.create = closedCreate;
    },
    createStarted({ create }) {
      started(create);
    },
    createFailed({ create }, { payload }: PayloadAction<string>) {
      failed(create, payload);
    },
    similarLoaded({ create }, { payload }: PayloadAction<{ q: string; channels: SimilarChannel[] }>) {
      create.similar = payload.channels;
      create.similarFor = payload.q;
    },

    confirmOpened(state, { payload }: PayloadAction<Omit<ChannelConfirm, keyof Sending>>) {
      state.confirm = { ...payload, ...idle };
    },
    confirmClosed(state) {
      state.confirm = null;
    },
    confirmStarted({ confirm }) {
      started(confirm);
    },
    confirmFailed({ confirm }, { payload }: PayloadAction<string>) {
      failed(confirm, payload);
    },

    convertOpened(state, { payload }: PayloadAction<Omit<GroupConversion, keyof Sending>>) {
      state.convert = { ...payload, ...idle };
    },
    convertClosed(state) {
      state.convert = null;
    },
    convertStarted({ convert }) {
      started(convert);
    },
    convertFailed({ convert }, { payload }: PayloadAction<string>) {
      failed(convert, payload);
    },

    linkJoinOpened(state, { payload }: PayloadAction<Omit<LinkJoin, keyof Sending>>) {
      state.linkJoin = { ...payload, ...idle };
    },
    linkJoinClosed(state) {
      state.linkJoin = null;
    },
    linkJoinStarted({ linkJoin }) {
      started(linkJoin);
    },
    linkJoinFailed({ linkJoin }, { payload }: PayloadAction<string>) {
      failed(linkJoin, payload);
    },

    ackRefusalSeen(state, { payload }: PayloadAction<string>) {
      state.ackRefusal = payload;
    },
  },
  extraReducers: (builder) => {
    builder.addCase(navigationSliceActions.selectChat, ({ browse }, { payload: chatId }) => {
      if (chatId) browse.open = false;
    });
    // Called when the user has left a room. Closes confirmation dialogs about this room. The channel directory offers
    // to join it again, or removes it if it is private.
    builder.addMatcher(isRoomLeft, (state, { payload: roomId }) => {
      const { browse } = state;
      const row = browse.rows.find(({ id }) => id === Number(roomId));
      if (row?.joined) {
        row.joined = false;
        if (row.memberCount !== null) row.memberCount--;
        browse.counts.mine--;
        if (!row.isPublic) browse.rows.splice(browse.rows.indexOf(row), 1);
      }
      if (state.confirm?.roomId === Number(roomId)) state.confirm = null;
      if (state.convert?.roomId === Number(roomId)) state.convert = null;
    });
  },
});

export const channelsReducer = slice.reducer;
export const channelsActions = slice.actions;
