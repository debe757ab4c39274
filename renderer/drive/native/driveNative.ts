import type {
  DriveSession,
  DriveSnapshot,
  SaveAsTarget,
  UploadTarget,
  ZipDestination,
  ZipProgress,
} from '../../../common/driveHostRecords';
import type { RequestChannel } from '../../../common/ipcChannels';
import { platform } from '../../foundation/platform/platform';

type DriveChannel = Extract<RequestChannel, `drive:${string}`>;

const invoke = <Result = void>(channel: DriveChannel, payload: object): Promise<Result> =>
  platform.ipc.invoke(channel, payload) as Promise<Result>;

/** Requests to the host about uploads, working copies and zips. The message of an error can be shown to the user. */
export const driveNative = {
  /** Tells the host which account is signed in. Called again when the account's session or settings change. */
  session: (session: DriveSession) => invoke<DriveSnapshot>('drive:session', session),
  /** Lets the user choose files to upload, or folders if `folders` is true. */
  pick: ({ driveId, parentId }: UploadTarget, folders = false) => invoke('drive:pick', { driveId, parentId, folders }),
  drop: ({ driveId, parentId }: UploadTarget, paths: string[]) => invoke('drive:drop', { driveId, parentId, paths }),
  cancel: (transferId: string) => invoke('drive:cancel', { id: transferId }),
  retry: (transferId: string) => invoke('drive:retry', { id: transferId }),
  /**
   * Opens a drive file in its default app. Can return a message for the user, for example that the drive has a newer
   * version.
   */
  edit: (driveId: string, itemId: string) => invoke<string | null>('drive:edit', { driveId, itemId }),
  /** Uploads a working copy as a new version. With `saveAs`, uploads it as a new file instead. */
  uploadVersion: (copyId: string, note: string, force = false, saveAs: SaveAsTarget | null = null) =>
    invoke('drive:version', { id: copyId, note, force, saveAs }),
  discard: (copyId: string) => invoke('drive:discard', { id: copyId }),
  saveCopy: (copyId: string) => invoke('drive:save-copy', { id: copyId }),
  /**
   * Signs the account out of the host. Set `chosen` if the user has chosen to sign out. They are then first asked about
   * unfinished uploads and changed files. Returns false when they decide to stay signed in.
   */
  signout: (chosen: boolean) => invoke<boolean>('drive:signout', { chosen }),
  /** Lets the user choose where to save the zip. Null when they cancel. */
  zipDestination: (name: string) => invoke<ZipDestination | null>('drive:zip-destination', { name }),
  zipSave: (destinationId: string, url: string) => invoke<{ saved: boolean }>('drive:zip-save', { destinationId, url }),
  zipCancel: (destinationId: string) => invoke('drive:zip-cancel', { destinationId }),
  zipReveal: (destinationId: string) => invoke('drive:zip-reveal', { destinationId }),

  onZipProgress: (listener: (progress: ZipProgress) => void): (() => void) =>
    platform.ipc.on('drive:zip-progress', (progress) => listener(progress as ZipProgress)),
  /** Called when the server rejects the session that the host uses. */
  onAuthNeeded: (listener: () => void): (() => void) => platform.ipc.on('drive:auth-needed', () => listener()),
  onSnapshot: (listener: (snapshot: DriveSnapshot) => void): (() => void) =>
    platform.ipc.on('drive:snapshot', (snapshot) => listener(snapshot as DriveSnapshot)),
};
