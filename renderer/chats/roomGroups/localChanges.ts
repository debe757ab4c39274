/**
 * Counts the user's changes to their groups. A group list that was requested before a change has finished may not
 * contain this change, so the list is ignored.
 */
const changes = { begun: 0, underWay: 0 };

/** Runs a change to the groups. Group lists that were requested before it has finished are ignored. */
export async function asLocalChange<Result>(change: () => Promise<Result>): Promise<Result> {
  changes.begun += 1;
  changes.underWay += 1;
  try {
    return await change();
  } finally {
    changes.underWay -= 1;
  }
}

/** Returns a function that tells whether the groups have stayed unchanged since this call. */
export function watchLocalChanges(): () => boolean {
  const { begun, underWay } = changes;
  return () => underWay === 0 && changes.underWay === 0 && changes.begun === begun;
}
