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

const invoke = <Answer = void>(channel: DriveChannel, payload: object): Promise<Answer> =>
  platform.ipc.invoke(channel, payload) as Promise<Answer>;

/** The drive's side on this computer: uploads, working copies, saved zips. A failure carries the host's own text. */
export const driveNative = {
  /** Binds the host to this account, or tells it what has changed of the bound one. */
  session: (session: DriveSession) => invoke<DriveSnapshot>('drive:session', session),
  /** Asks the person for files, or for folders, and uploads them. */
  pick: ({ driveId, parentId }: UploadTarget, folders = false) => invoke('drive:pick', { driveId, parentId, folders }),
  drop: ({ driveId, parentId }: UploadTarget, paths: string[]) => invoke('drive:drop', { driveId, parentId, paths }),
  cancel: (transferId: string) => invoke('drive:cancel', { id: transferId }),
  retry: (transferId: string) => invoke('drive:retry', { id: transferId }),
  /** Opens a drive file in the program of its kind. Gives what the person must know of it, as that it is outdated. */
  edit: (driveId: string, itemId: string) => invoke<string | null>('drive:edit', { driveId, itemId }),
  /** Uploads a working copy as a new version of its item, or with `saveAs` as a new file. */
  uploadVersion: (copyId: string, note: string, force = false, saveAs: SaveAsTarget | null = null) =>
    invoke('drive:version', { id: copyId, note, force, saveAs }),
  discard: (copyId: string) => invoke('drive:discard', { id: copyId }),
  saveCopy: (copyId: string) => invoke('drive:save-copy', { id: copyId }),
  /** False when the person, who was asked because they chose to sign out, keeps working. */
  signout: (chosen: boolean) => invoke<boolean>('drive:signout', { chosen }),
  /** Null when the person chose no place. */
  zipDestination: (name: string) => invoke<ZipDestination | null>('drive:zip-destination', { name }),
  zipSave: (destinationId: string, url: string) => invoke<{ saved: boolean }>('drive:zip-save', { destinationId, url }),
  zipCancel: (destinationId: string) => invoke('drive:zip-cancel', { destinationId }),
  zipReveal: (destinationId: string) => invoke('drive:zip-reveal', { destinationId }),

  onZipProgress: (listener: (progress: ZipProgress) => void): (() => void) =>
    platform.ipc.on('drive:zip-progress', (progress) => listener(progress as ZipProgress)),
  /** The server no longer takes the session that the host was given. */
  onAuthNeeded: (listener: () => void): (() => void) => platform.ipc.on('drive:auth-needed', () => listener()),
  onSnapshot: (listener: (snapshot: DriveSnapshot) => void): (() => void) =>
    platform.ipc.on('drive:snapshot', (snapshot) => listener(snapshot as DriveSnapshot)),
};
