type Id = string | number;

const toNumber = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && /^\d+$/.test(value)) ? Number(value) : Number.NaN;

/**
 * Returns the ID of the newest message for which another person has sent a read or delivery receipt. Null when there is
 * none. `receipts` contains one message ID for each user.
 */
export function newestReceiptOf(
  receipts: Readonly<Record<string, unknown>> | null | undefined,
  currentUserId: Id | null | undefined,
): number | null {
  let newest: number | null = null;
  for (const [userId, value] of Object.entries(receipts ?? {})) {
    const id = toNumber(value);
    if (userId !== String(currentUserId) && !Number.isNaN(id) && (newest === null || id > newest)) newest = id;
  }
  return newest;
}
