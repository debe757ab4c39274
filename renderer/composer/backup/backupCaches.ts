import { atSessionEnd } from '../../foundation/session/sessionLife';

interface SavedWait {
  minutes: number;
  /**
   * Time at which the server will notify the backup person. If the server later returns another time, the user has
   * changed it on another device, and `minutes` is outdated.
   */
  escalateAt: number;
}

export const backupCaches = {
  /**
   * Minutes until the backup person is notified, as chosen on this device. Keyed by message ID. Cached because the
   * server doesn't always return this period.
   */
  savedWaits: new Map<number, SavedWait>(),
  /** IDs of a room's members, keyed by room ID. */
  members: new Map<number, Promise<ReadonlySet<number>>>(),
};

export function resetBackupCaches(): void {
  backupCaches.savedWaits.clear();
  backupCaches.members.clear();
}
atSessionEnd(resetBackupCaches);
