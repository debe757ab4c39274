import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { OnlineState } from '../../foundation/presence';
import type { Attachment } from '../../server/chatAdapters/records';

/** C: creator, G: admin, B: any other member. */
export type MemberRole = 'C' | 'G' | 'B';

export interface MemberEntry {
  /** ID of the user, not of the membership. */
  id: number;
  /** ID of the membership. The server needs it to change or end the membership. */
  memberId: number;
  userRole: MemberRole;
  email: string | null;
  onlineState?: OnlineState | null;
  photo?: string | null;
  /** True while the user is waiting for the server to change this member's role or to remove them. */
  isChanging?: boolean;
}

export interface FileEntry extends Attachment {
  messageId: number | null;
  uploaderName: string;
  createdAt: number | null;
}

export type InfoPanelType = 'members' | 'files';

interface ShownList<Row> {
  list: Row[];
  count: number;
  onProgress: boolean;
  /** True when all pages of the list are loaded. */
  stopPagination: boolean;
  hasFailed: boolean;
}

interface TeamInfoState {
  /** The room whose members or files the panel shows. */
  teamId: number | null;
  isGroup: boolean;
  /** The other user of a direct chat. Null for other rooms. */
  userId: number | null;
  typeOfPanel: InfoPanelType;
  /** `currentOffset` is always 0, because all members are loaded at once. */
  members: ShownList<MemberEntry> & { currentOffset: number };
  files: ShownList<FileEntry> & { currentPage: number };
}

const emptyList = { list: [], count: 0, onProgress: false, stopPagination: false, hasFailed: false };

const initialState: TeamInfoState = {
  teamId: null,
  isGroup: false,
  userId: null,
  typeOfPanel: 'files',
  members: { ...emptyList, currentOffset: 0 },
  files: { ...emptyList, currentPage: 1 },
};

interface FilesPage {
  files: FileEntry[];
  page: number;
  /** The total number of files. Only set for the first page. */
  count?: number;
  hasMore: boolean;
}

type PresenceAndPhoto = Pick<MemberEntry, 'id' | 'onlineState' | 'photo'>;

const findMember = ({ members }: TeamInfoState, id: number) => members.list.find((member) => member.id === id);

const slice = createSlice({
  name: 'teamInfo',
  initialState,
  reducers: {
    teamInfoReset: () => initialState,
    roomShown: ({ typeOfPanel }, { payload }: PayloadAction<Pick<TeamInfoState, 'teamId' | 'isGroup' | 'userId'>>) => ({
      // Clears the lists of the previous room.
      ...initialState,
      typeOfPanel,
      ...payload,
    }),
    typeShown(state, { payload }: PayloadAction<InfoPanelType>) {
      state.typeOfPanel = payload;
    },
    loadStarted(state, { payload: type }: PayloadAction<InfoPanelType>) {
      Object.assign(state[type], { onProgress: true, hasFailed: false });
    },
    loadEnded(state, { payload }: PayloadAction<{ type: InfoPanelType; hasFailed: boolean }>) {
      Object.assign(state[payload.type], { onProgress: false, hasFailed: payload.hasFailed });
    },
    membersLoaded({ members }, { payload }: PayloadAction<MemberEntry[]>) {
      Object.assign(members, { list: payload, count: payload.length, currentOffset: 0, stopPagination: true });
    },
    memberRemoved({ members }, { payload: id }: PayloadAction<number>) {
      members.list = members.list.filter((member) => member.id !== id);
      members.count = members.list.length;
    },
    /** Changes a member's role, except for the creator's, which never changes. */
    memberRoleChanged(state, { payload }: PayloadAction<Pick<MemberEntry, 'id' | 'userRole'>>) {
      const member = findMember(state, payload.id);
      if (member && member.userRole !== 'C') member.userRole = payload.userRole;
    },
    memberChanging(state, { payload: { id, isChanging } }: PayloadAction<Pick<MemberEntry, 'id' | 'isChanging'>>) {
      const member = findMember(state, id);
      if (member) member.isChanging = isChanging;
    },
    memberSeen(state, { payload: { id, onlineState, photo } }: PayloadAction<PresenceAndPhoto>) {
      const member = findMember(state, id);
      if (member) Object.assign(member, { onlineState }, photo ? { photo } : {});
    },
    filesLoaded({ files }, { payload }: PayloadAction<FilesPage>) {
      // If somebody shares a file between two requests, the older files move down, and the last file of a page appears
      // again on the next one.
      const known = new Set(payload.page === 1 ? [] : files.list.map(({ id }) => id));
      const added = payload.files.filter(({ id }) => !known.has(id));
      files.list = payload.page === 1 ? added : [...files.list, ...added];
      files.count = payload.count ?? files.count;
      files.currentPage = payload.page;
      files.stopPagination = !payload.hasMore;
    },
  },
});

export const teamInfoReducer = slice.reducer;
export const teamInfoActions = slice.actions;

export const resetTeamInfoPanel = slice.actions.teamInfoReset;
export const setTypeOfInfoPanel = slice.actions.typeShown;

/** Selects the room whose members or files are shown. For a direct chat, `userId` is the other user. */
export const setTeamInfoTeamId = (teamId: number | null, isGroup: boolean, userId: number | null) =>
  slice.actions.roomShown({ teamId, isGroup, userId });
