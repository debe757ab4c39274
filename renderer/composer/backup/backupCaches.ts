import { atSessionEnd } from '../../foundation/session/sessionLife';

interface SavedWait {
  minutes: number;
  /** When the server said that the wait ends; with another time, somebody else has chosen another wait. */
  escalateAt: number;
}

/** What is kept of the signed-in person's backups beside the store. */
export const backupCaches = {
  /** By message: a wait can't be told exactly from the time that is left of it. */
  savedWaits: new Map<number, SavedWait>(),
  /** By room: whoever is in it. */
  members: new Map<number, Promise<ReadonlySet<number>>>(),
};

export function resetBackupCaches(): void {
  backupCaches.savedWaits.clear();
  backupCaches.members.clear();
}
atSessionEnd(resetBackupCaches);
