import type { SaveAsTarget, TransferRow, WorkingCopy } from '../../../common/driveHostRecords';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import type { UploadCopy } from '../duplicates/duplicatesState';
import type { DriveAccessChange } from '../files/driveAccess';
import type { DriveFileAction, DriveFileActionOptions } from '../files/driveFileActions';
import type {
  DriveAccessList,
  DriveCollection,
  DriveDialog,
  DriveItem,
  DriveItemPage,
  DriveSearchMode,
  DriveState,
  DriveView,
} from '../state/driveState';
import type { DriveActionAccess, DriveActionId } from './driveItemActions';
import type { ReceiptNotice } from './driveNotices';

/** A dropped file whose upload the host has not reported yet. */
export interface PendingDrop extends TransferRow {
  /** IDs of the uploads that existed before the file was dropped. None of them can be the upload of this file. */
  previousIds: string[];
}

/** State and commands for all views of the drive. Created by `useDrivePanelController`. */
export interface DrivePanelModel {
  state: DriveState;
  /** The items of the current folder or list. Undefined until they have been loaded. */
  page: DriveItemPage | undefined;
  online: boolean;

  narrow: boolean;
  navOpen: boolean;
  setNavOpen: (isOpen: boolean) => void;

  /** The user's role in the current folder. Null when it is unknown. */
  role: string | null;
  canUpload: boolean;
  actionAccess: DriveActionAccess;
  editEnabled: boolean;
  chatEnabled: boolean;
  zipEnabled: boolean;
  /** The ID of the item whose menu action is running. */
  rowActionBusy: string | null;
  act: (item: DriveItem, action: DriveActionId | 'details', fromRow?: boolean) => Promise<void>;

  /** True when files can be dropped on `folder`. Without this argument, checks the current folder. */
  canDropInto: (folder?: DriveItem | null) => boolean;
  drop: (files: File[], folder?: DriveItem | null) => Promise<void>;
  pendingDrops: PendingDrop[];
  upload: (folders?: boolean) => Promise<void>;

  select: (item: DriveItem, focusHeading?: boolean) => Promise<void>;
  openPreview: (item: DriveItem, reveal?: boolean) => Promise<void>;
  /** Opens the preview of the item in the details pane, or reloads an open preview. */
  preview: () => Promise<void>;
  previewFiles: DriveItem[];
  /** Index of the open file in `previewFiles`, or -1. */
  previewIndex: number;
  stepPreview: (by: -1 | 1) => void;
  closeDetails: () => void;
  closePreview: () => void;

  folder: (folder: DriveItem) => Promise<void>;
  myDrive: () => Promise<void>;
  drive: (driveId: string, name: string) => Promise<void>;
  collection: (kind: DriveCollection, driveId?: string) => Promise<void>;
  view: (view: Extract<DriveView, 'library' | 'transfers' | 'copies'>) => void;
  history: (direction: 'back' | 'forward') => Promise<void>;
  clearSearch: () => Promise<void>;
  search: (text: string, mode: DriveSearchMode) => Promise<void>;
  refresh: () => Promise<void>;
  more: () => Promise<void>;
  moreDrives: () => Promise<void>;
  retryBootstrap: () => Promise<void>;

  dialog: (dialog: DriveDialog | null) => void;
  manage: (action: DriveFileAction, options?: DriveFileActionOptions) => Promise<boolean>;
  access: (change: DriveAccessChange) => Promise<boolean>;
  searchPeople: (text: string) => Promise<void>;
  moreAccess: (list: DriveAccessList) => Promise<void>;

  download: (items: DriveItem[]) => Promise<void>;
  copyLink: (item: DriveItem) => Promise<void>;
  web: (item: DriveItem) => Promise<void>;
  edit: (item: DriveItem) => Promise<void>;
  sendToChat: (item: DriveItem) => Promise<void>;
  selection: (itemIds: string[]) => void;
  rememberPosition: (position: Partial<Pick<DriveState, 'scrollTop' | 'focusedId'>>) => void;
  copyText: (text: string) => Promise<void>;

  tidyOffered: boolean;
  openTidy: () => Promise<void>;
  tidyNotice: ReceiptNotice | null;
  duplicatesOffered: boolean;
  openDuplicates: () => Promise<void>;
  duplicatesNotice: ReceiptNotice | null;
  uploadCopies: UploadCopy[];
  keepBothCopies: (itemId: string) => void;
  removeUploadedCopy: (itemId: string) => Promise<void>;

  saveZip: (zipId: string) => Promise<void>;
  cancelZip: (zipId: string) => Promise<void>;
  removeZip: (zipId: string) => Promise<void>;
  revealZip: (zipId: string) => Promise<void>;
  revealLabel: string;

  retryTransfer: (row: TransferRow | RemoteTransfer) => Promise<void>;
  cancelTransfer: (transferId: string) => Promise<void>;
  openTransfer: (row: TransferRow | RemoteTransfer) => Promise<void>;

  saveCopy: (copyId: string) => Promise<void>;
  discardCopy: (copyId: string) => Promise<void>;
  uploadVersion: (copyId: string, note: string, force?: boolean, saveAs?: SaveAsTarget | null) => Promise<void>;
  /** Opens the latest version of the file in the browser. */
  openLatest: (copy: WorkingCopy) => void;
  /** The version that somebody else has uploaded while the user was editing the working copy. */
  latestVersion: DriveItem | null;
  latestError: string | null;
}
