import { atSessionEnd } from '../../foundation/session/sessionLife';

interface SavedWait {
  minutes: number;
  /** End of the waiting time, according to the server. If it differs later, the waiting time was changed elsewhere. */
  escalateAt: number;
}

/** Cached data about backup persons that is not in the store. */
export const backupCaches = {
  /** Keyed by message. The waiting time can't be calculated exactly from the remaining time. */
  savedWaits: new Map<number, SavedWait>(),
  /** IDs of the members, keyed by room. */
  members: new Map<number, Promise<ReadonlySet<number>>>(),
};

export function resetBackupCaches(): void {
  backupCaches.savedWaits.clear();
  backupCaches.members.clear();
}
atSessionEnd(resetBackupCaches);
