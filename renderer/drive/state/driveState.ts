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
import { canListLocation } from './driveRules';

export type { Drive, DriveConfig, DriveItem, DriveItemPage };

export type DriveSearchMode = 'names' | 'contents';
export type DriveCollection = 'shared' | 'recent' | 'trash';

/** The folder, search or list that is shown. */
export interface DriveLocation {
  /** "folder" is also used for the root of a drive. */
  kind: 'folder' | 'search' | DriveCollection;
  /** Empty when no drive is selected. */
  driveId: string;
  /** The folder's item ID. Null for the root of the drive. */
  parentId: string | null;
  /** Empty unless `kind` is "search". */
  query: string;
  mode: DriveSearchMode;
}

type Folder = Pick<DriveLocation, 'driveId' | 'parentId'>;

export const isSameFolder = (one: Folder | null, other: Folder): boolean =>
  one?.driveId === other.driveId && one.parentId === other.parentId;

export interface DriveCrumb {
  /** Null for the root of the drive. */
  id: string | null;
  name: string;
  /** The user's role in the folder. Needed when the user returns to the folder by its breadcrumb. */
  role?: DriveItem['role'];
}

/** A folder, search or list in the history, with its selection and scroll position. */
export interface DriveHistoryEntry {
  location: DriveLocation;
  crumbs: DriveCrumb[];
  folder: DriveItem | null;
  selected: string[];
  scrollTop: number;
  focusedId: string | null;
  /** The folder or list in which the search was started. Null outside a search. */
  searchOrigin: DriveHistoryEntry | null;
}

type DriveGate = 'idle' | 'loading' | 'ready' | 'denied' | 'failed';
export type DriveView = 'library' | 'transfers' | 'copies' | 'tidy' | 'duplicates';
export type DriveDialog = 'newFolder' | 'rename' | 'move' | 'copy' | 'trash' | 'share' | 'versions' | 'uploadVersion';
export type DriveRequestKind = 'myDrive' | 'drives' | 'items';
export type DriveAccessList = 'members' | 'links' | 'versions';

/** A chat attachment that the user saves to the drive. */
export interface PickerFile {
  id: string;
  name: string;
  /** Bytes. 0 when the chat message doesn't contain the size of the file. */
  size: number;
}

/** The dialog in which the user saves files of a message to the drive, or chooses a drive file to send to a room. */
export type DrivePicker =
  { kind: 'save'; messageId: string; files: PickerFile[] } | { kind: 'send'; roomId: string; roomName: string };

/** The access rights and the versions of the item in the details pane. */
export interface DriveAccessData {
  members: DriveMembership[];
  links: DriveExternalLink[];
  versions: DriveVersion[];
  /** Results of the search for people to share with. */
  people: DrivePerson[];
  /**
   * Groups that have access through a parent folder: "everyone", "workspace_members", "workspace_owners", or one that
   * this client doesn't know.
   */
  inheritedAudiences: string[];
  membersPage: number;
  membersPages: number;
  linksPage: number;
  linksPages: number;
  versionsPage: number;
  versionsPages: number;
}

export interface DriveState extends DriveAccessData {
  /** The domain and the user ID, for example "acme.example:7". Empty until the drive starts to load for a user. */
  account: string;
  config: DriveConfig | null;
  /** Whether the account may use the drive. */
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
  /** The loaded listings, keyed by `driveLocationKey`. */
  pages: Record<string, DriveItemPage>;
  loading: boolean;
  /** The ID of the latest request for a listing. Responses to older requests are ignored. */
  requestId: string;
  error: string | null;
  selected: string[];
  scrollTop: number;
  focusedId: string | null;
  /** Incremented whenever a folder, search or list is opened, even if it was already open. */
  navigationRevision: number;
  past: DriveHistoryEntry[];
  future: DriveHistoryEntry[];
  searchOrigin: DriveHistoryEntry | null;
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
  /** True while an action such as renaming or sharing a file is running. Dialogs are blocked meanwhile. */
  busy: boolean;
  actionError: string | null;
  /** The kind of request that has caused `actionError`. The error is cleared when a request of this kind succeeds. */
  failedRequest: DriveRequestKind | null;
  /** Incremented when the members, links and versions are cleared. Responses to earlier requests are then ignored. */
  accessGeneration: number;
  accessRequests: Partial<Record<DriveAccessList, string>>;
  accessLoading: boolean;
  picker: DrivePicker | null;
  remoteTransfers: RemoteTransfer[];
  transfers: TransferRow[];
  copies: WorkingCopy[];
  /** The zips that the user has requested. The newest comes first. */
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
  failedRequest: null,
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

/** Returns the key of a listing, both in `pages` and in the cache on this device. */
export const driveLocationKey = ({ kind, driveId, parentId, query, mode }: DriveLocation): string =>
  JSON.stringify([kind, driveId, parentId, query, mode]);

/**
 * Clears the members, links and versions that were loaded for a dialog. Responses that are still pending will be
 * ignored.
 */
export function clearAccessData(state: DriveState): void {
  Object.assign(state, noAccessData(), { accessRequests: {}, accessLoading: false });
  state.accessGeneration += 1;
}

export function clearPreview(state: DriveState): void {
  Object.assign(state, noPreview);
}

export function switchDriveView(state: DriveState, view: DriveView): void {
  clearAccessData(state);
  // Opening a preview in the tidy-up or duplicates tool also selects the file. The drive's list must not show this
  // selection afterwards.
  if (view !== state.view && (state.view === 'tidy' || state.view === 'duplicates')) state.selected = [];
  Object.assign(state, { view, detail: null, detailVisible: false, detailRequest: '' });
  clearPreview(state);
}

export const takeSnapshot = (state: DriveState): DriveHistoryEntry => ({
  location: state.location,
  crumbs: state.crumbs,
  folder: state.currentFolder,
  selected: state.selected,
  scrollTop: state.scrollTop,
  focusedId: state.focusedId,
  searchOrigin: state.location.kind === 'search' ? state.searchOrigin : null,
});

/** Called when a request has succeeded. Clears the error of an earlier request of the same kind. */
export function clearRequestError(state: DriveState, reading: DriveRequestKind): void {
  if (state.failedRequest === reading) Object.assign(state, { actionError: null, failedRequest: null });
}

/** Opens a folder, search or list, and restores its selection and scroll position. */
export function applySnapshot(state: DriveState, { folder, ...place }: DriveHistoryEntry): void {
  // Opening a folder clears the last error. But the first folder opens automatically, so an earlier error, for example
  // about an invalid link, must stay visible.
  if (canListLocation(state.location)) state.actionError = null;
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
