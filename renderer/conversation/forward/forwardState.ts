import type { PayloadAction } from '@reduxjs/toolkit';
import { cutText } from '../../../common/cutText';
import type { RecordingVisibility } from '../../recorder/service/recorderRecords';
import type { DriveRoomAccess } from '../../server/apiSchemas/drive';
import type { ChannelLook, RoomKind } from '../../server/chatAdapters/records';

/** How many conversations one forward reaches. */
export const FORWARD_TARGET_LIMIT = 5;
const NOTE_LIMIT = 2000;
/** For what goes to chats as a link. */
const LINK_NOTE_LIMIT = 1000;

export interface MessageSource {
  kind?: undefined;
  roomId: number;
  serverId: number;
  /** Its text without markup. */
  preview: string;
  authorName: string;
}

/** A recording of the company's recorder. */
export interface RecordingSource {
  kind: 'recording';
  recordingId: number;
  title: string;
  media: 'video' | 'image';
  canEdit: boolean;
  visibility?: RecordingVisibility;
}

/** A capture on this device; a video goes to the recorder first. */
export interface CaptureSource {
  kind: 'capture';
  savedPath: string;
  /** The file's name. */
  title: string;
  media: 'video' | 'image';
}

/** A file of the drive. */
interface DriveSource {
  kind: 'drive';
  driveId: string;
  itemId: string;
  /** The file's name. */
  title: string;
  /** A file that is sent again under this id arrives once. */
  requestId: string;
}

/** What can be sent to chats. */
export type ForwardSource = MessageSource | RecordingSource | CaptureSource | DriveSource;

/** Goes to chats as a link, which has to let its readers in. */
export const isVideoSource = (source: ForwardSource): source is RecordingSource | CaptureSource =>
  source.kind === 'recording' || (source.kind === 'capture' && source.media === 'video');

/** The person may let others see it who couldn't. */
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
  /** Why nothing can be sent there; such a target can't be chosen. */
  blockedReason: string | null;
}

/** Who of the chosen chats can't open a file of the drive. */
export interface DriveReach {
  /** The `driveRequestKey` that it answers. */
  key: string;
  loading: boolean;
  error: string | null;
  rooms: DriveRoomAccess['rooms'];
}

/** The open dialog. */
export interface ForwardState {
  source: ForwardSource;
  query: string;
  results: ForwardTarget[];
  searching: boolean;
  /** In the order chosen. */
  selected: ForwardTarget[];
  note: string;
  /** Whom the link of a recording lets in. */
  link: 'company' | 'anyone';
  /** Lets the people of the chats open a private recording, or a file of the drive. */
  openToChats: boolean;
  driveReach?: DriveReach;
  sending: boolean;
  error: string | null;
}

/** Names a file of the drive and the chats chosen for it; empty for whatever else is sent. */
export const driveRequestKey = ({ source, selected }: ForwardState): string =>
  source.kind === 'drive' ? `${source.requestId}:${selected.map(({ roomId }) => roomId).join(',')}` : '';

/** The server's answer for the chats that are chosen now; null while there is none. */
export function answeredDriveReach(forward: ForwardState): DriveReach | null {
  const { driveReach } = forward;
  const isAnswered = driveReach?.key === driveRequestKey(forward) && !driveReach.loading && driveReach.error === null;
  return isAnswered ? driveReach : null;
}

/** The person may let everybody of the chosen chats open the file. */
export function canGrantDriveAccess(forward: ForwardState): boolean {
  const rooms = answeredDriveReach(forward)?.rooms ?? [];
  return rooms.length > 0 && rooms.length === forward.selected.length && rooms.every(({ can_grant }) => can_grant);
}

interface WithForward {
  forward: ForwardState | null;
}

/** A reducer of the open dialog; without one there is nothing to change. */
const ofForward =
  <Payload>(change: (forward: ForwardState, payload: Payload) => void) =>
  ({ forward }: WithForward, { payload }: PayloadAction<Payload>): void => {
    if (forward) change(forward, payload);
  };

/** A slow answer must not overwrite that to a newer query. */
const isCurrent = (forward: ForwardState, query: string) => forward.query.trim() === query.trim();

/** Joined to the slice of all that runs on messages. */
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
    if (isCurrent(forward, query)) Object.assign(forward, { results, searching: false, error: null });
  }),
  forwardSearchFailed: ofForward<{ query: string; error: string }>((forward, { query, error }) => {
    // What was found before is no answer to this.
    if (isCurrent(forward, query)) Object.assign(forward, { searching: false, results: [], error });
  }),
  forwardTargetToggled: ofForward<ForwardTarget>((forward, target) => {
    const others = forward.selected.filter(({ roomId }) => roomId !== target.roomId);
    const isNew = others.length === forward.selected.length;
    const canAdd = others.length < FORWARD_TARGET_LIMIT && !target.blockedReason;
    forward.selected = isNew && canAdd ? [...others, target] : others;
    forward.error = null;
    // What the person has allowed was for the chats chosen before.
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
