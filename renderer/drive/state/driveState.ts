import type { TransferRow, WorkingCopy } from '../../../common/driveHostRecords';
import type {
  Drive,
  DriveConfig,
  DriveExternalLink,
  DriveItem,
  DriveItemPage,
  DriveMembership,
  DrivePerson,
  DrivePreview,
  DriveVersion,
} from '../../server/apiSchemas/drive';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import { type DuplicatesState, initialDuplicates } from '../duplicates/duplicatesState';
import { initialTidy, type TidyState } from '../tidy/tidyState';
import type { DriveZip } from '../zips/driveZip';
import { isSomewhere } from './driveRules';

export type { Drive, DriveConfig, DriveItem, DriveItemPage };

export type DriveSearchMode = 'names' | 'contents';
export type DriveCollection = 'shared' | 'recent' | 'trash';

/** What is browsed. */
export interface DriveLocation {
  /** "folder" is also the root of a drive. */
  kind: 'folder' | 'search' | DriveCollection;
  /** Empty when none. */
  driveId: string;
  /** The folder's item id; null is the drive's root. */
  parentId: string | null;
  /** Empty outside a search. */
  query: string;
  mode: DriveSearchMode;
}

type Folder = Pick<DriveLocation, 'driveId' | 'parentId'>;

export const isSameFolder = (one: Folder | null, other: Folder): boolean =>
  one?.driveId === other.driveId && one.parentId === other.parentId;

export interface DriveCrumb {
  /** Null is the drive's root. */
  id: string | null;
  name: string;
  /** In the folder: who comes back to it by the path may do there what they could before. */
  role?: DriveItem['role'];
}

/** A place as history restores it. */
export interface DrivePlace {
  location: DriveLocation;
  crumbs: DriveCrumb[];
  folder: DriveItem | null;
  selected: string[];
  scrollTop: number;
  focusedId: string | null;
  /** Where a search was begun. */
  searchOrigin: DrivePlace | null;
}

type DriveGate = 'idle' | 'loading' | 'ready' | 'denied' | 'failed';
export type DriveView = 'library' | 'transfers' | 'copies' | 'tidy' | 'duplicates';
export type DriveDialog = 'newFolder' | 'rename' | 'move' | 'copy' | 'trash' | 'share' | 'versions' | 'uploadVersion';
/** The person's own drive, the list of all, or items of one. */
export type DriveReading = 'myDrive' | 'drives' | 'items';
export type DriveAccessList = 'members' | 'links' | 'versions';

/** A file of a chat message. */
export interface PickerFile {
  id: string;
  name: string;
  /** Bytes; 0 when the message doesn't say. */
  size: number;
}

/** The dialog that chats open: it saves files of a message to the drive, or sends a file of the drive to a room. */
export type DrivePicker =
  { kind: 'save'; messageId: string; files: PickerFile[] } | { kind: 'send'; roomId: string; roomName: string };

/** Who may reach the item in the details, and its versions. */
export interface DriveAccessData {
  members: DriveMembership[];
  links: DriveExternalLink[];
  versions: DriveVersion[];
  /** Found by the search for somebody to share with. */
  people: DrivePerson[];
  /** Whom the item reaches from above. */
  /** "everyone", "workspace_members", "workspace_owners", or one that this client doesn't know. */
  inheritedAudiences: string[];
  membersPage: number;
  membersPages: number;
  linksPage: number;
  linksPages: number;
  versionsPage: number;
  versionsPages: number;
}

export interface DriveState extends DriveAccessData {
  /** The tenant's domain and the person's id, with a colon; empty while nobody has the drive. */
  account: string;
  config: DriveConfig | null;
  /** Whether the drive is open to the account. */
  gate: DriveGate;
  drives: Drive[];
  drivesPage: number;
  drivesPages: number;
  myDriveId: string | null;
  location: DriveLocation;
  currentFolder: DriveItem | null;
  locationDenied: boolean;
  view: DriveView;
  crumbs: DriveCrumb[];
  /** By `driveLocationKey`. */
  pages: Record<string, DriveItemPage>;
  loading: boolean;
  /** The listing that is awaited. */
  requestId: string;
  error: string | null;
  /** Item ids. */
  selected: string[];
  scrollTop: number;
  focusedId: string | null;
  /** Raised by each move to another place. */
  navigationRevision: number;
  past: DrivePlace[];
  future: DrivePlace[];
  searchOrigin: DrivePlace | null;
  detail: DriveItem | null;
  detailVisible: boolean;
  detailRequest: string;
  detailLoading: boolean;
  preview: DrivePreview | null;
  previewOpen: boolean;
  previewRequest: string;
  previewLoading: boolean;
  previewError: string | null;
  dialog: DriveDialog | null;
  /** A file or sharing action runs; there is one at a time. */
  busy: boolean;
  actionError: string | null;
  /** The reading that `actionError` tells of: the warning ends once it has succeeded. */
  failedReading: DriveReading | null;
  /** Raised when the access data is cleared: answers of an older one are dropped. */
  accessGeneration: number;
  accessRequests: Partial<Record<DriveAccessList, string>>;
  accessLoading: boolean;
  picker: DrivePicker | null;
  remoteTransfers: RemoteTransfer[];
  transfers: TransferRow[];
  copies: WorkingCopy[];
  /** The newest first. */
  zips: DriveZip[];
  tidy: TidyState;
  duplicates: DuplicatesState;
}

const noAccessData = (): DriveAccessData => ({
  members: [],
  links: [],
  versions: [],
  people: [],
  inheritedAudiences: [],
  membersPage: 0,
  membersPages: 0,
  linksPage: 0,
  linksPages: 0,
  versionsPage: 0,
  versionsPages: 0,
});

const noPreview = {
  preview: null,
  previewOpen: false,
  previewRequest: '',
  previewLoading: false,
  previewError: null,
} satisfies Partial<DriveState>;

export const initialDriveState = (): DriveState => ({
  account: '',
  config: null,
  gate: 'idle',
  drives: [],
  drivesPage: 0,
  drivesPages: 0,
  myDriveId: null,
  location: { kind: 'folder', driveId: '', parentId: null, query: '', mode: 'names' },
  currentFolder: null,
  locationDenied: false,
  view: 'library',
  crumbs: [],
  pages: {},
  loading: false,
  requestId: '',
  error: null,
  selected: [],
  scrollTop: 0,
  focusedId: null,
  navigationRevision: 0,
  past: [],
  future: [],
  searchOrigin: null,
  detail: null,
  detailVisible: false,
  detailRequest: '',
  detailLoading: false,
  ...noPreview,
  dialog: null,
  busy: false,
  actionError: null,
  failedReading: null,
  ...noAccessData(),
  accessGeneration: 0,
  accessRequests: {},
  accessLoading: false,
  picker: null,
  remoteTransfers: [],
  transfers: [],
  copies: [],
  zips: [],
  tidy: initialTidy(),
  duplicates: initialDuplicates(),
});

/** Names a place: its listing lies under this, here and on the device. */
export const driveLocationKey = ({ kind, driveId, parentId, query, mode }: DriveLocation): string =>
  JSON.stringify([kind, driveId, parentId, query, mode]);

/** Drops what was read of an item's access, and what is still awaited of it. */
export function clearAccessData(state: DriveState): void {
  Object.assign(state, noAccessData(), { accessRequests: {}, accessLoading: false });
  state.accessGeneration += 1;
}

export function clearPreview(state: DriveState): void {
  Object.assign(state, noPreview);
}

export function switchDriveView(state: DriveState, view: DriveView): void {
  clearAccessData(state);
  // The tools have selections of their own.
  if (view !== state.view && (state.view === 'tidy' || state.view === 'duplicates')) state.selected = [];
  Object.assign(state, { view, detail: null, detailVisible: false, detailRequest: '' });
  clearPreview(state);
}

export const takeSnapshot = (state: DriveState): DrivePlace => ({
  location: state.location,
  crumbs: state.crumbs,
  folder: state.currentFolder,
  selected: state.selected,
  scrollTop: state.scrollTop,
  focusedId: state.focusedId,
  searchOrigin: state.location.kind === 'search' ? state.searchOrigin : null,
});

/** A warning about a reading ends with one that succeeds. */
export function endReadingFailure(state: DriveState, reading: DriveReading): void {
  if (state.failedReading === reading) Object.assign(state, { actionError: null, failedReading: null });
}

/** Goes to a place. Its listing, if it was read before, is shown at once. */
export function applySnapshot(state: DriveState, { folder, ...place }: DrivePlace): void {
  // The first place comes by itself: what failed before it, as a link that leads nowhere, is still to be read there.
  if (isSomewhere(state.location)) state.actionError = null;
  clearAccessData(state);
  clearPreview(state);
  Object.assign(state, place, { currentFolder: folder });
  state.navigationRevision += 1;
  Object.assign(state, {
    view: 'library',
    locationDenied: false,
    detail: null,
    detailVisible: false,
    detailRequest: '',
    requestId: '',
    loading: false,
    detailLoading: false,
    error: null,
    dialog: null,
  } satisfies Partial<DriveState>);
}
