import type { PayloadAction } from '@reduxjs/toolkit';
import { cutText } from '../../../common/cutText';
import type { RecordingVisibility } from '../../recorder/service/recorderRecords';
import type { DriveRoomAccess } from '../../server/apiSchemas/drive';
import type { ChannelLook, RoomKind } from '../../server/chatAdapters/records';

/** Maximum number of conversations to which something can be sent at once. */
export const FORWARD_TARGET_LIMIT = 5;
const NOTE_LIMIT = 2000;
/**
 * Maximum number of characters in a comment on a recording or a Drive file. Comments on forwarded messages can be
 * longer.
 */
const LINK_NOTE_LIMIT = 1000;

export interface MessageSource {
  kind?: undefined;
  roomId: number;
  serverId: number;
  /** The text of the message, which can contain markdown. */
  preview: string;
  authorName: string;
}

/** A recording in the company's online library. */
export interface RecordingSource {
  kind: 'recording';
  recordingId: number;
  title: string;
  media: 'video' | 'image';
  canEdit: boolean;
  visibility?: RecordingVisibility;
}

/** A capture on this computer. A video must be uploaded to the company's online library before it can be sent. */
export interface CaptureSource {
  kind: 'capture';
  savedPath: string;
  /** The file name. */
  title: string;
  media: 'video' | 'image';
}

interface DriveSource {
  kind: 'drive';
  driveId: string;
  itemId: string;
  /** The file name. */
  title: string;
  /** Stays the same for retries, so that the server sends the file only once. */
  requestId: string;
}

export type ForwardSource = MessageSource | RecordingSource | CaptureSource | DriveSource;

/** True for videos and recordings, which are sent as a link that the recipients must be able to open. */
export const isVideoSource = (source: ForwardSource): source is RecordingSource | CaptureSource =>
  source.kind === 'recording' || (source.kind === 'capture' && source.media === 'video');

/** True when the user may give other people access to the recording or capture that is sent. */
export const canOpenSourceToChats = (source: ForwardSource): boolean =>
  source.kind === 'capture' || (source.kind === 'recording' && source.canEdit);

export const forwardNoteLimit = (source: ForwardSource): number =>
  isVideoSource(source) || source.kind === 'drive' ? LINK_NOTE_LIMIT : NOTE_LIMIT;

export interface ForwardTarget {
  roomId: number;
  name: string;
  kind: RoomKind;
  isPublic: boolean;
  photo: string;
  look: ChannelLook | null;
  /** The reason why the user can't send anything to this conversation. Null when they can. */
  blockedReason: string | null;
}

/** How many people in each selected chat can't open a Drive file. */
export interface DriveReach {
  /**
   * The result of `driveRequestKey` when this data was requested. If the function now returns something else, the data
   * is outdated.
   */
  key: string;
  loading: boolean;
  error: string | null;
  rooms: DriveRoomAccess['rooms'];
}

export interface ForwardState {
  source: ForwardSource;
  query: string;
  results: ForwardTarget[];
  searching: boolean;
  /** The chats, in the order of their selection. */
  selected: ForwardTarget[];
  note: string;
  /** Who can open the link of a recording. */
  link: 'company' | 'anyone';
  /** True to give the people in the chats access to a private recording or a Drive file. */
  openToChats: boolean;
  driveReach?: DriveReach;
  sending: boolean;
  error: string | null;
}

/** Identifies the open dialog for a Drive file, and the selected chats. Empty when something else is sent. */
export const driveRequestKey = ({ source, selected }: ForwardState): string =>
  source.kind === 'drive' ? `${source.requestId}:${selected.map(({ roomId }) => roomId).join(',')}` : '';

/** Returns how many people in each selected chat can't open the Drive file. Null while this is unknown. */
export function loadedDriveReach(forward: ForwardState): DriveReach | null {
  const { driveReach } = forward;
  const isLoaded = driveReach?.key === driveRequestKey(forward) && !driveReach.loading && driveReach.error === null;
  return isLoaded ? driveReach : null;
}

/** True when the user may give everyone in the selected chats access to the Drive file. */
export function canGrantDriveAccess(forward: ForwardState): boolean {
  const rooms = loadedDriveReach(forward)?.rooms ?? [];
  return rooms.length > 0 && rooms.length === forward.selected.length && rooms.every(({ can_grant }) => can_grant);
}

interface WithForward {
  forward: ForwardState | null;
}

/** Creates a reducer that does nothing when the forward dialog is closed. */
const ofForward =
  <Payload>(change: (forward: ForwardState, payload: Payload) => void) =>
  ({ forward }: WithForward, { payload }: PayloadAction<Payload>): void => {
    if (forward) change(forward, payload);
  };

/** False for the results of an earlier search text, which must not replace newer results. */
const isCurrent = (forward: ForwardState, query: string) => forward.query.trim() === query.trim();

/** Reducers of the `messageActions` slice for the forward dialog. */
export const forwardReducers = {
  forwardOpened(state: WithForward, { payload: source }: PayloadAction<ForwardSource>) {
    const search = { query: '', results: [], searching: false };
    const choices = { link: 'company', openToChats: source.kind !== 'drive' } as const;
    state.forward = { source, ...search, selected: [], note: '', ...choices, sending: false, error: null };
  },
  forwardClosed(state: WithForward) {
    state.forward = null;
  },
  forwardQueryChanged: ofForward<string>((forward, query) => {
    Object.assign(forward, { query, searching: true });
  }),
  forwardResultsLoaded: ofForward<{ query: string; results: ForwardTarget[] }>((forward, { query, results }) => {
    if (!isCurrent(forward, query)) return;
    const selectedIds = forward.selected.map(({ roomId }) => roomId);
    // Without a search text, the selected chats come first. Otherwise, the chat from which the user sends a Drive file
    // could be out of view, and Enter would select another chat.
    const first = query ? [] : results.filter(({ roomId }) => selectedIds.includes(roomId));
    Object.assign(forward, { results: [...new Set([...first, ...results])], searching: false, error: null });
  }),
  forwardSearchFailed: ofForward<{ query: string; error: string }>((forward, { query, error }) => {
    // The results of the previous search don't match the new search text, so they are removed even if the new search
    // fails.
    if (isCurrent(forward, query)) Object.assign(forward, { searching: false, results: [], error });
  }),
  forwardTargetToggled: ofForward<ForwardTarget>((forward, target) => {
    const others = forward.selected.filter(({ roomId }) => roomId !== target.roomId);
    const isNew = others.length === forward.selected.length;
    const canAdd = others.length < FORWARD_TARGET_LIMIT && !target.blockedReason;
    forward.selected = isNew && canAdd ? [...others, target] : others;
    forward.error = null;
    // The user has allowed access only for the previous selection of chats, so they must allow it again.
    if (forward.source.kind === 'drive') forward.openToChats = false;
  }),
  forwardDriveReachChanged: ofForward<DriveReach>((forward, reach) => {
    if (reach.key === driveRequestKey(forward)) forward.driveReach = reach;
  }),
  forwardNoteChanged: ofForward<string>((forward, note) => {
    forward.note = cutText(note, forwardNoteLimit(forward.source));
  }),
  forwardLinkChanged: ofForward<ForwardState['link']>((forward, link) => {
    forward.link = link;
  }),
  forwardOpenToChatsChanged: ofForward<boolean>((forward, openToChats) => {
    forward.openToChats = openToChats;
  }),
  forwardSendStarted: ofForward<void>((forward) => {
    Object.assign(forward, { sending: true, error: null });
  }),
  forwardSendFailed: ofForward<string>((forward, error) => {
    Object.assign(forward, { sending: false, error });
  }),
};
