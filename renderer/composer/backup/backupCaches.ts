import { atSessionEnd } from '../../foundation/session/sessionLife';

interface SavedWait {
  minutes: number;
  /**
   * Time at which the backup person is notified, according to the server. If the server later returns another time,
   * `minutes` is ignored, because the waiting time was changed on another device.
   */
  escalateAt: number;
}

/** Cached data about backup persons that is not in the store. */
export const backupCaches = {
  /**
   * How long each message may stay unconfirmed, keyed by message. Only contains choices from this device. They are
   * cached because the server returns only the time at which the backup person is notified.
   */
  savedWaits: new Map<number, SavedWait>(),
  /** IDs of the members, keyed by room. */
  members: new Map<number, Promise<ReadonlySet<number>>>(),
};

export function resetBackupCaches(): void {
  backupCaches.savedWaits.clear();
  backupCaches.members.clear();
}
atSessionEnd(resetBackupCaches);
